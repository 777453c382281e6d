import { posix } from 'node:path'
import { build, type Plugin, type Rolldown } from 'vite'
import { classicParts } from './classic-parts.ts'
import { loadEarly, sourceFile, sourceRoot } from './pages.ts'
import { planParts } from './plan-parts.ts'

const partsFolder = 'web-apps/apps/common/mobile/parts'
/** In characters. Parts of a page's start that are shorter come with the page's own script: each script costs time. */
const shortPart = 20_000
const startScript = 'web-apps/apps/common/mobile/boot/page-start.js'

/** Builds the pages of the three applications, which share their scripts. Answers the paths of all modules that went in. */
export async function buildApplications(pages: readonly string[], directory: string, minify: boolean) {
  const moduleFiles: string[] = []
  const nameOf = (page: string) => /(\w+)editor\/mobile/.exec(page)?.[1] ?? page
  const scripts = new Map<string, string[]>()
  let plan: ReturnType<typeof planParts> | undefined
  const partOf = (id: string, graph: Rolldown.ChunkingContext) => {
    plan ??= planParts(Object.fromEntries(pages.map(page => [nameOf(page), sourceFile(page)])), module =>
      graph.getModuleInfo(module),
    )
    // What starts a page stays in the page's own script.
    return /\.html$|\/mobile\/start\.ts$/.test(id) ? undefined : plan.get(id)?.part
  }

  const partsInPages: Plugin = {
    name: 'parts-in-pages',
    generateBundle(_options, bundle) {
      for (const part of Object.values(bundle)) if (part.type === 'chunk') moduleFiles.push(...part.moduleIds)
    },
    transformIndexHtml: {
      order: 'post',
      handler: (html, { path, chunk, bundle = {} }) => {
        if (!chunk) return html
        const parts = partsOf(chunk, bundle)
        const startsPage = ({ moduleIds }: Rolldown.OutputChunk) =>
          moduleIds.some(id => plan?.get(id)?.startsIn.includes(nameOf(path)) !== false)
        const isCarried = (part: Rolldown.OutputChunk) =>
          part !== chunk && part.code.length < shortPart && startsPage(part)
        const files = parts.filter(part => !isCarried(part))
        for (const { fileName } of files) scripts.set(fileName, [fileName])
        scripts.set(
          chunk.fileName,
          [...parts.filter(isCarried), chunk].map(part => part.fileName),
        )
        const assets = Object.keys(bundle).filter(file => /\.(css|wasm)$/.test(file))
        const early = [startScript, ...assets, ...files.filter(startsPage).map(part => part.fileName)]
        return html
          .replace(/ *<script type="module".*\n/, '')
          .replace(/<link rel="stylesheet" crossorigin/, '<link rel="stylesheet"')
          .replace('</title>', `$&${loadEarly(early, path)}`)
          .replace(/ *<\/body>/, `${files.map(part => scriptElement(part, path, startsPage(part))).join('')}$&`)
      },
    },
  }
  await build({
    configFile: false,
    root: sourceRoot,
    base: './',
    logLevel: 'error',
    plugins: [partsInPages, classicParts(scripts)],
    build: {
      outDir: directory,
      emptyOutDir: false,
      copyPublicDir: false,
      minify,
      modulePreload: false,
      cssCodeSplit: false,
      rolldownOptions: {
        // The font engine asks for it in Node only.
        external: ['module'],
        input: Object.fromEntries(pages.map(page => [page.replace(/\.html$/, ''), sourceFile(page)])),
        output: {
          entryFileNames: '[name].js',
          chunkFileNames: `${partsFolder}/[name]-[hash].js`,
          codeSplitting: { groups: [{ name: partOf, includeDependenciesRecursively: false }] },
        },
      },
    },
  })
  return moduleFiles
}

/** All that a page's own script ever needs, and itself as the last: when it runs, the elements of the others are there. */
function partsOf(entry: Rolldown.OutputChunk, bundle: Rolldown.OutputBundle): Rolldown.OutputChunk[] {
  const found = new Set([entry])
  for (const { imports, dynamicImports } of found) {
    for (const file of [...imports, ...dynamicImports]) {
      const next = bundle[file]
      if (next?.type === 'chunk') found.add(next)
    }
  }
  found.delete(entry)
  return [...found, entry].filter(({ moduleIds }) => moduleIds.length > 0)
}

/** Scripts of an unknown type are not fetched; the page's loader does that when it is time. */
function scriptElement({ fileName }: Rolldown.OutputChunk, page: string, startsPage: boolean): string {
  const address = posix.relative(posix.dirname(page), `/${fileName}`)
  return `    <script ${startsPage ? 'async' : 'type="later"'} src="${address}"></script>\n`
}
