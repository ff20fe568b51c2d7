/** The game server's address without the last slash; empty while it serves the page itself. */
export const server = { base: String(import.meta.env?.VITE_SERVER_URL ?? '').replace(/\/+$/, '') };
