import { defineConfig, type Plugin } from 'vite';
import { packPage } from './server/packing.ts';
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

/** Tells the page which files it needs after its start screen, one step after the other: only the build knows their names. */
function nextFiles(): Plugin {
  const steps = [['three', 'city'], ['interface']];
  return {
    name: 'next-files',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler(_, { bundle = {} }) {
        const files = Object.values(bundle).filter((file) => file.type === 'chunk');
        const filesOf = (step: readonly string[]): string =>
          files.flatMap(({ name, fileName }) => (step.includes(name) ? [`/${fileName}`] : [])).join(' ');
        return [{ tag: 'meta', attrs: { name: 'next-files', content: steps.map(filesOf).join(', ') } }];
      },
    },
  };
}

function packedPage(): Plugin {
  return {
    name: 'packed-page',
    // Packing takes longer than the rest: pages for tests do without.
    apply: ({ build }, { command }) => command === 'build' && build?.minify !== false,
    writeBundle: ({ dir }) => (dir ? packPage(dir) : undefined),
  };
}

export default defineConfig({
  plugins: [pagePolicy(), nextFiles(), packedPage()],
  build: {
    target: 'es2022',
    chunkSizeWarningLimit: 2000,
    rolldownOptions: {
      output: {
        // A phone asks for six files at a time, so what is needed together comes together, each with all that it uses: the
        // start screen, the city and its rules, the interface. The library changes less often than the rest.
        codeSplitting: {
          groups: [
            // Pages for tests wear them without the interface.
            {
              name: 'look',
              test: /src[\\/]styles[\\/](pictures|hud|windows|dialogs|manage|settings)\.css/,
              priority: 6,
            },
            { name: 'main', test: /preload-helper|src[\\/]core[\\/]language\.ts/, priority: 5 },
            { name: 'three', test: /node_modules[\\/]three[\\/]build/, priority: 4 },
            { name: 'start', test: /src[\\/]app[\\/]startup\.ts/, priority: 3 },
            { name: 'city', test: /src[\\/](app[\\/]picture|net[\\/]session)\.ts/, priority: 2 },
            { name: 'interface', test: /src[\\/]app[\\/]enter\.ts/, priority: 1 },
            { name: 'grown', test: /src[\\/]city[\\/]grownparts\.ts/ },
          ],
        },
      },
    },
  },
  // The painters' words are loaded before they begin.
  worker: { format: 'es' },
  // Every dependency of the page is a module already; without a shared cache several servers can run side by side.
  optimizeDeps: { noDiscovery: true },
  // The sources may be read over the network, the players' accounts not.
  server: { fs: { deny: ['.env', '.env.*', '*.{crt,pem}', '**/.git/**', '**/*.db', '**/*.db-*'] } },
});
