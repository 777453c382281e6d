import { posix } from 'node:path'
import { build, type Plugin, type Rolldown } from 'vite'
import { classicParts } from './classic-parts.ts'
import { loadEarly, sourceFile, sourceRoot } from './pages.ts'
import { planParts } from './plan-parts.ts'

const partsFolder = 'web-apps/apps/common/mobile/parts'

/** Builds the pages of the three applications, which share their scripts. Answers the paths of all modules that went in. */
export async function buildApplications(pages: readonly string[], directory: string, minify: boolean) {
  const moduleFiles: string[] = []
  const nameOf = (page: string) => /(\w+)editor\/mobile/.exec(page)?.[1] ?? page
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
        const isLater = ({ moduleIds }: Rolldown.OutputChunk) =>
          moduleIds.every(id => plan?.get(id)?.startsIn.includes(nameOf(path)) === false)
        const scripts = chunk ? partsOf(chunk, bundle).map(part => scriptElement(part, path, isLater(part))) : []
        return html
          .replace(/ *<script type="module".*\n/, '')
          .replace(/<link rel="stylesheet" crossorigin/, '<link rel="stylesheet"')
          .replace('</title>', `$&${loadEarly(Object.keys(bundle), path)}`)
          .replace(/ *<\/body>/, `${scripts.join('')}$&`)
      },
    },
  }
  await build({
    configFile: false,
    root: sourceRoot,
    base: './',
    logLevel: 'error',
    plugins: [partsInPages, classicParts()],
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

/** All that a part ever needs, and itself as the last. */
function partsOf(part: Rolldown.OutputChunk, bundle: Rolldown.OutputBundle): Rolldown.OutputChunk[] {
  const found = new Set([part])
  for (const { imports, dynamicImports } of found) {
    for (const file of [...imports, ...dynamicImports]) {
      const next = bundle[file]
      if (next?.type === 'chunk') found.add(next)
    }
  }
  return [...found].filter(({ moduleIds }) => moduleIds.length > 0).reverse()
}

/** Scripts of an unknown type are not fetched; the page's loader does that when it is time. */
function scriptElement({ fileName }: Rolldown.OutputChunk, page: string, isLater: boolean): string {
  const address = posix.relative(posix.dirname(page), `/${fileName}`)
  return `    <script ${isLater ? 'type="later"' : 'async'} src="${address}"></script>\n`
}
