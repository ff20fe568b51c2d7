import { defineConfig } from 'vite';

export default defineConfig({
  build: {
    target: 'es2022',
    // The 3D library alone is larger than the size at which the bundler starts to warn.
    chunkSizeWarningLimit: 1200,
  },
  // Every dependency of the page is a module already; without a shared cache several servers can run side by side.
  optimizeDeps: { noDiscovery: true },
  // The sources may be read over the network, the players' accounts not.
  server: { fs: { deny: ['.env', '.env.*', '*.{crt,pem}', '**/.git/**', '**/*.db', '**/*.db-*'] } },
});
