import { defineConfig, type Plugin } from 'vite';
import { contentPolicy, POLICY_FILE } from './server/policy.ts';

/** Writes down what the built page may load, for whoever serves it. */
function pagePolicy(): Plugin {
  let source = '';
  return {
    name: 'page-policy',
    apply: 'build',
    configResolved: ({ env }) => {
      source = contentPolicy(env);
    },
    generateBundle() {
      this.emitFile({ type: 'asset', fileName: POLICY_FILE, source });
    },
  };
}

export default defineConfig({
  plugins: [pagePolicy()],
  build: {
    target: 'es2022',
    // The 3D library alone is larger than the size at which the bundler starts to warn.
    chunkSizeWarningLimit: 1200,
  },
  // The painters' words are loaded before they begin.
  worker: { format: 'es' },
  // Every dependency of the page is a module already; without a shared cache several servers can run side by side.
  optimizeDeps: { noDiscovery: true },
  // The sources may be read over the network, the players' accounts not.
  server: { fs: { deny: ['.env', '.env.*', '*.{crt,pem}', '**/.git/**', '**/*.db', '**/*.db-*'] } },
});
