import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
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
  const steps = [
    ['three', 'city', 'app/picture'],
    ['rules', 'net/session'],
    ['interface', 'app/enter', 'look'],
  ];
  let base = '/';
  return {
    name: 'next-files',
    apply: 'build',
    configResolved(config) {
      ({ base } = config);
    },
    transformIndexHtml: {
      order: 'post',
      handler(_, { bundle = {} }) {
        // A part of the page, the small file that leads to it, or a style sheet.
        const isOf = (step: readonly string[], file: (typeof bundle)[string]): boolean =>
          file.type === 'chunk'
            ? step.some((part) => part === file.name || file.facadeModuleId?.endsWith(`/src/${part}.ts`))
            : step.some((part) => file.names.includes(`${part}.css`));
        const filesOf = (step: readonly string[]): string =>
          Object.values(bundle)
            .flatMap((file) => (isOf(step, file) ? [`${base}${file.fileName}`] : []))
            .join(' ');
        // Its words are asked for first: the start screen's code comes meanwhile.
        const start = filesOf(['startscreen', 'app/startup']).split(' ');
        return [
          { tag: 'meta', attrs: { name: 'next-files', content: steps.map(filesOf).join(', ') } },
          ...start.map((href) => ({ tag: 'link', attrs: { rel: 'modulepreload', crossorigin: true, href } })),
        ];
      },
    },
  };
}

/** Names the build by what it is made of: with other addresses for the packaged app it is still the same game. */
function buildName(): Plugin {
  // What a machine leaves beside them has a dot before its name, what a merge leaves another ending.
  const made = /(^|\/)[^./][^/]*(?<!\.test)\.(ts|js|css|html|json|txt|webp|jpeg|glb|woff2)$/;
  const below = (folder: string): string[] =>
    readdirSync(folder, { recursive: true, encoding: 'utf8' }).flatMap((file) =>
      made.test(file) ? join(folder, file) : [],
    );
  function name(): string {
    const hash = createHash('sha256');
    const files = ['index.html', 'package-lock.json', ...below('public'), ...below('src')];
    // Copies differ in their line ends.
    for (const file of files.sort()) hash.update(file).update(readFileSync(file, 'latin1').replaceAll('\r', ''));
    return hash.digest('base64url').slice(0, 8);
  }
  return {
    name: 'build-name',
    apply: 'build',
    transformIndexHtml: () => [{ tag: 'meta', attrs: { name: 'build', content: name() } }],
  };
}

/** Not for the pages of tests. */
const forPlayers: Plugin['apply'] = ({ build }, { command }) => command === 'build' && build?.minify !== false;

/** Whether a piece of code, as a tree, waits for something outside of any function. */
function waits(code: unknown): boolean {
  if (typeof code !== 'object' || code === null) return false;
  const { type = '', await: each } = code as { type?: string; await?: boolean };
  if (type.includes('Function')) return false;
  return type === 'AwaitExpression' || each === true || Object.values(code).some(waits);
}

/** While a file waits, WebKit gives it out unfinished, and whoever leaves the page then freezes it for good. */
function nothingWaits(): Plugin {
  return {
    name: 'nothing-waits',
    apply: forPlayers,
    generateBundle: {
      order: 'post',
      handler(_, bundle) {
        for (const file of Object.values(bundle)) {
          if (!file.fileName.endsWith('.js')) continue;
          const code = file.type === 'chunk' ? file.code : String(file.source);
          if (waits(this.parse(code))) this.error(`${file.fileName} has an \`await\` outside of any function.`);
        }
      },
    },
  };
}

/**
 * Has a browser that knows the sign compile what the first picture runs beside the page, while it still comes, and not each
 * function at its first call. It only counts in the first line.
 */
function compiledEarly(): Plugin {
  const files = ['three', 'city', 'rules', 'interface'];
  return {
    name: 'compiled-early',
    apply: 'build',
    enforce: 'post',
    generateBundle: {
      order: 'post',
      handler(_, bundle) {
        for (const file of Object.values(bundle)) {
          if (file.type === 'chunk' && files.includes(file.name)) {
            file.code = `//# allFunctionsCalledOnLoad\n${file.code}`;
          }
        }
      },
    },
  };
}

function packedPage(): Plugin {
  return {
    name: 'packed-page',
    // Packing takes longer than the rest.
    apply: forPlayers,
    writeBundle: ({ dir }) => (dir ? packPage(dir) : undefined),
  };
}

export default defineConfig({
  plugins: [pagePolicy(), nextFiles(), buildName(), compiledEarly(), nothingWaits(), packedPage()],
  build: {
    // The library has blocks that Safari reads only from 16.4 on.
    target: ['es2022', 'safari16'],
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
              test: /src[\\/]styles[\\/](pictures|hud|windows|dialogs|manage|settings|film)\.css/,
              priority: 6,
            },
            { name: 'main', test: /preload-helper|src[\\/]core[\\/](language|pagetexts)\.ts/, priority: 5 },
            { name: 'three', test: /node_modules[\\/]three[\\/]build/, priority: 4 },
            { name: 'startscreen', test: /src[\\/]app[\\/]startup\.ts/, priority: 3 },
            { name: 'city', test: /src[\\/]app[\\/]picture\.ts/, priority: 2 },
            { name: 'rules', test: /src[\\/]net[\\/]session\.ts/, priority: 1 },
            { name: 'interface', test: /src[\\/]app[\\/]enter\.ts/, priority: 0 },
            { name: 'grown', test: /src[\\/]city[\\/]grownparts\.ts/ },
          ],
        },
      },
    },
  },
  // A painter loads some figures only when they are wanted.
  worker: { format: 'es' },
  // Every dependency of the page is a module already; without a shared cache several servers can run side by side.
  optimizeDeps: { noDiscovery: true },
  // Over the network only what the pages need may be read: whatever else lies here is nobody's business.
  server: { fs: { allow: ['index.html', 'gallery.html', 'src', 'tools', 'public', 'node_modules'] } },
});
