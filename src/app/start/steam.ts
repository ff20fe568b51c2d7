/** What the desktop build lays into the page that it shows. */
interface SteamBridge {
  steamTicket(): Promise<string>;
  steamInfo(): Promise<{ readonly name?: string }>;
  quit(): void;
}

export const steam = (globalThis as { steamBridge?: SteamBridge }).steamBridge;

/** Empty when Steam doesn't answer. */
export async function steamTicket(): Promise<string> {
  try {
    return (await steam?.steamTicket()) ?? '';
  } catch {
    return '';
  }
}

export async function steamName(): Promise<string> {
  try {
    return (await steam?.steamInfo())?.name ?? '';
  } catch {
    return '';
  }
}
