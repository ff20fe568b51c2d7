import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { defineConfig, type Plugin } from 'vite';
import { packPage } from './server/packing.ts';
import { contentPolicy, POLICY_FILE } from './server/policy.ts';
import { fingerprint } from './tools/sources.mjs';

/**
 * Files ask for each other by names that last, and the page's map says which file that is now: a change renames no other file,
 * and a phone keeps them. Where browsers know no such map the server leads them (`server/pagefiles.ts`). A packaged app comes
 * whole and has no such server, so its files know each other.
 */
function lastingNames(): Plugin {
  return {
    name: 'lasting-names',
    apply: 'build',
    config: ({ base = '/' }) => ({ build: { chunkImportMap: base === '/' } }),
  };
}

const IMPORT_MAP = /<script type="importmap">(.*?)<\/script>/gs;

/** Writes down what the built page may load, for whoever serves it. */
function pagePolicy(): Plugin {
  let env = {};
  return {
    name: 'page-policy',
    apply: 'build',
    configResolved(config) {
      ({ env } = config);
    },
    generateBundle: {
      order: 'post',
      handler(_, bundle) {
        const pages = Object.values(bundle).flatMap((file) =>
          file.type === 'asset' && file.fileName.endsWith('.html') ? String(file.source) : [],
        );
        const maps = pages.flatMap((page) => [...page.matchAll(IMPORT_MAP)].map(([, map = '']) => map));
        const hashes = maps.map((map) => `'sha256-${createHash('sha256').update(map).digest('base64')}'`);
        this.emitFile({ type: 'asset', fileName: POLICY_FILE, source: contentPolicy(env, hashes) });
      },
    },
  };
}

/** These run on the same rules and models as the page. */
const SHARING = /new URL\('(\.\/(?:alone|draw)\.worker\.ts)', import\.meta\.url\)/g;
/** Before a part that loads on demand the page orders all that it will need, by its document. */
const ORDERS_AHEAD = 'deps && deps.length > 0';

/**
 * Has threads share the page's files: built by itself, each would bring most of the game along once more. Whatever they share must
 * load without a document.
 */
function sharingThreads(): Plugin {
  return {
    name: 'sharing-threads',
    apply: 'build',
    // The usual way of building threads would find the same words.
    enforce: 'pre',
    transform(code, id) {
      if (id.endsWith('vite/preload-helper.js')) {
        if (!code.includes(ORDERS_AHEAD)) this.error('Threads would order files ahead, and have no document for it.');
        return code.replace(ORDERS_AHEAD, `globalThis.document && ${ORDERS_AHEAD}`);
      }
      if (!code.includes('.worker.ts')) return null;
      return code.replace(SHARING, (_, file: string) => {
        const thread = this.emitFile({ type: 'chunk', id: join(dirname(id), file), name: basename(file, '.ts') });
        return `import.meta.ROLLUP_FILE_URL_${thread}`;
      });
    },
  };
}

const LICENSES = 'licenses.txt';
/** What the list of packages doesn't know: the fonts, and a library that lies in another one and says so in its first lines. */
const OTHER_LICENSES = {
  'src/styles/fonts/nunito-OFL.txt': /.*/s,
  'src/styles/fonts/grenze-OFL.txt': /.*/s,
  'node_modules/three/examples/jsm/libs/meshopt_decoder.module.js': /^(\/\/.*\n)+/,
} as const;

/** The notices of all that the page contains and others have made. */
function notices(): Plugin {
  return {
    name: 'notices',
    apply: 'build',
    generateBundle: {
      order: 'post',
      handler(_, bundle) {
        const list = bundle[LICENSES];
        if (list?.type !== 'asset') return this.error('The list of licenses is missing.');
        const others = Object.entries(OTHER_LICENSES).map(
          ([file, notice]) => notice.exec(readFileSync(file, 'utf8'))?.[0],
        );
        list.source = [String(list.source), ...others].join('\n---\n\n');
      },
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

/** Folders of which nothing is seen in a city's land and buildings. */
const UNSEEN = ['app', 'modes', 'net', 'styles', 'texts', 'windows'];

/**
 * Names the build by what it is made of: with other addresses for the packaged app it is still the same game. What draws the
 * city has a name of its own, so that a browser keeps the pictures that it has painted until another build paints otherwise.
 */
function buildName(): Plugin {
  const drawn = readdirSync('src').filter((folder) => !UNSEEN.includes(folder));
  return {
    name: 'build-name',
    apply: 'build',
    transformIndexHtml: () =>
      Object.entries({
        build: fingerprint(['index.html', 'package-lock.json', 'public', 'src']),
        look: fingerprint(['package-lock.json', ...drawn.map((folder) => join('src', folder))]),
      }).map(([name, content]) => ({ tag: 'meta', attrs: { name, content } })),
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
  plugins: [
    ...[lastingNames(), sharingThreads(), pagePolicy(), notices(), nextFiles(), buildName()],
    ...[compiledEarly(), nothingWaits(), packedPage()],
  ],
  build: {
    license: { fileName: LICENSES },
    // The library has blocks that Safari reads only from 16.4 on.
    target: ['es2022', 'safari16'],
    chunkSizeWarningLimit: 2000,
    rolldownOptions: {
      checks: { bundlerTimings: false },
      // A changed number would change every file that uses it.
      optimization: { inlineConst: false },
      output: {
        // As letters, one name more would change every file that uses those after it.
        minifyInternalExports: false,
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
            {
              name: 'city',
              // The last ones are what the painter of small pictures would need the interface for, which no thread can load.
              test: /src[\\/](app[\\/]picture|core[\\/]face|game[\\/]news[\\/]turns|art[\\/]pictures[\\/](pictures|lord))\.ts/,
              priority: 2,
            },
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
