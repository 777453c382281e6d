import { posix } from 'node:path'
import type { Rolldown } from 'vite'
import { asClassicPage, bundle, type BuiltFiles, type Script } from './bundle.ts'
import { asClassicPart, preparesParts } from './classic-parts.ts'
import { sourceFile } from './pages.ts'
import { planParts } from './plan-parts.ts'

const partsFolder = 'web-apps/apps/common/mobile/parts'
/** In characters. Parts of a page's start that are shorter come with the page's own script: each script costs time. */
const shortPart = 20_000

/** Builds the pages of the three applications, which share their scripts. */
export async function buildApplications(pages: readonly string[], minify: boolean): Promise<BuiltFiles> {
  const modules = Object.fromEntries(pages.map(page => [nameOf(page), sourceFile(page)]))
  let plan: ReturnType<typeof planParts> | undefined
  const partOf = (id: string, graph: Rolldown.ChunkingContext) => {
    plan ??= planParts(modules, module => graph.getModuleInfo(module))
    // What starts a page stays in the page's own script.
    return /\.html$|\/mobile\/start\.ts$/.test(id) ? undefined : plan.get(id)?.part
  }
  const { scripts, others } = await bundle(
    {
      minify,
      cssCodeSplit: false,
      rolldownOptions: {
        // The font engine asks for it in Node only.
        external: ['module'],
        input: modules,
        output: {
          entryFileNames: `${partsFolder}/start-[name]-[hash].js`,
          chunkFileNames: `${partsFolder}/[name]-[hash].js`,
          codeSplitting: { groups: [{ name: partOf, includeDependenciesRecursively: false }] },
        },
      },
    },
    [preparesParts()],
  )

  const files = new Map(others.map(({ fileName, source }) => [fileName, source]))
  const assets = others.map(({ fileName }) => fileName).filter(file => !file.endsWith('.html'))
  for (const page of pages) {
    const start = scripts.find(({ facadeModuleId }) => facadeModuleId === sourceFile(page))!
    const isNeededAtStart = ({ moduleIds }: Script) =>
      moduleIds.every(id => plan?.get(id)?.startsIn.includes(nameOf(page)) !== false)
    const isCarried = (part: Script) => part.code.length < shortPart && isNeededAtStart(part)
    const parts = partsOf(start, scripts)
    files.set(start.fileName, [start, ...parts.filter(isCarried)].map(asClassicPart).join(''))
    const fetched = parts.filter(part => !isCarried(part))
    for (const part of fetched) files.set(part.fileName, asClassicPart(part))

    const addresses = (some: readonly Script[]) =>
      some.map(({ fileName }) => posix.relative(posix.dirname(page), fileName))
    const first = [...fetched.filter(isNeededAtStart), start]
    const later = fetched.filter(part => !isNeededAtStart(part))
    const elements = [
      ...addresses(first).map(address => `<script async src="${address}"></script>`),
      // Browsers leave scripts of an unknown type alone; the page's loader fetches them when it is time.
      ...addresses(later).map(address => `<script type="later" src="${address}"></script>`),
      ...addresses([start]).map(address => `<script>scriptParts.start('${address}')</script>`),
    ]
    const html = String(files.get(page))
      .replace(/ *<script type="module".*\n/, '')
      .replace(/(?= *<\/body>)/, elements.map(element => `    ${element}\n`).join(''))
    files.set(page, asClassicPage(html, page, [...assets, ...first.map(part => part.fileName)]))
  }
  return { files, moduleFiles: scripts.flatMap(({ moduleIds }) => moduleIds) }
}

/** Short, for the names of parts. */
const nameOf = (page: string) => /(\w+)editor\/mobile/.exec(page)?.[1] ?? page

/** All that a page's own script ever needs. */
function partsOf(start: Script, scripts: readonly Script[]): Script[] {
  const found = new Set([start])
  for (const { imports, dynamicImports } of found) {
    for (const script of scripts) {
      if (imports.includes(script.fileName) || dynamicImports.includes(script.fileName)) found.add(script)
    }
  }
  found.delete(start)
  return [...found]
}
