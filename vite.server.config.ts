import { readdirSync } from 'node:fs';
import { basename, join } from 'node:path';
import { defineConfig } from 'vite';

/** The server and each of its threads as one file, side by side: so they find each other as their sources do. */
const threads = readdirSync('server', { recursive: true, encoding: 'utf8' }).filter((file) => /thread\.ts$/.test(file));

export default defineConfig({
  build: {
    ssr: true,
    outDir: 'dist-server',
    emptyOutDir: true,
    copyPublicDir: false,
    target: 'node20',
    rolldownOptions: {
      checks: { bundlerTimings: false },
      input: Object.fromEntries(['main.ts', ...threads].map((file) => [basename(file, '.ts'), join('server', file)])),
      output: { entryFileNames: '[name].mjs', chunkFileNames: '[name]-[hash].mjs' },
    },
  },
});
