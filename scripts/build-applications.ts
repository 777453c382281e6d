import { posix } from 'node:path'
import type { Rolldown } from 'vite'
import { asClassicPage, bundle, type BuiltFiles, type Script } from './bundle.ts'
import { asClassicPart, preparesParts } from './classic-parts.ts'
import { sourceFile } from './pages.ts'
import { planParts } from './plan-parts.ts'

const partsFolder = 'web-apps/apps/common/mobile/parts'
/**
 * Shortest length of a separate script, in characters. Shorter parts that a page needs at its start are included in the
 * page's own script, because each script costs time.
 */
const shortPart = 20_000
/**
 * Comment at the start of a script that asks the browser to compile all functions in the background while it reads the
 * script. Otherwise each function is compiled at its first call, and the page waits. Only scripts that a page needs at
 * its start have this comment, because phones can't compile much in the background.
 */
const compileWhole = '//# allFunctionsCalledOnLoad\n'

/** Builds the pages of the applications, which share their scripts. */
export async function buildApplications(pages: readonly string[], minify: boolean): Promise<BuiltFiles> {
  const modules = Object.fromEntries(pages.map(page => [nameOf(page), sourceFile(page)]))
  let plan: ReturnType<typeof planParts> | undefined
  const partOf = (id: string, graph: Rolldown.ChunkingContext) => {
    plan ??= planParts(modules, module => graph.getModuleInfo(module))
    // Modules that start a page stay in the page's own script.
    return /\.html$|\/mobile\/start\.ts$/.test(id) ? undefined : plan.get(id)?.part
  }
  const { scripts, others } = await bundle(
    {
      minify,
      cssCodeSplit: false,
      rolldownOptions: {
        // The font engine imports this module only in Node.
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

  refuseCircles(scripts)

  const files = new Map(others.map(({ fileName, source }) => [fileName, source]))
  for (const page of pages) {
    const isNeededAtStart = ({ moduleIds }: Script) =>
      moduleIds.every(id => {
        const planned = plan?.get(id)
        // Modules that the bundler adds are not in the plan.
        return !planned || planned.startsIn.includes(nameOf(page))
      })
    const isCarried = (part: Script) => part.code.length < shortPart && isNeededAtStart(part)
    const start = scripts.find(({ facadeModuleId }) => facadeModuleId === sourceFile(page))!
    const parts = partsOf(start, scripts)
    const fetched = parts.filter(part => !isCarried(part))
    for (const part of fetched) {
      const startsPages = part.moduleIds.every(id => plan?.get(id)?.startsIn.length !== 0)
      files.set(part.fileName, (startsPages ? compileWhole : '') + asClassicPart(part))
    }
    files.set(start.fileName, compileWhole + [start, ...parts.filter(isCarried)].map(asClassicPart).join(''))

    const first = [...fetched.filter(isNeededAtStart), start].map(({ fileName }) => fileName)
    const later = savingFirst(fetched.filter(part => !isNeededAtStart(part)))
    const html = withParts(String(files.get(page)), page, { start: start.fileName, first, later })
    const startCode = first.map(file => String(files.get(file))).join('')
    files.set(page, asClassicPage(html, page, files.keys(), startCode))
  }
  return { files, moduleFiles: scripts.flatMap(({ moduleIds }) => moduleIds) }
}

/** Returns a short name for a page, such as "document", which is used in the names of parts. */
const nameOf = (page: string) => /(\w+)editor\/mobile/.exec(page)?.[1] ?? page

/** Throws an error if parts need each other. They would wait for each other, and the page would stay empty. */
function refuseCircles(scripts: readonly Script[]): void {
  let [rest, count] = [scripts, Infinity]
  while (rest.length < count) {
    count = rest.length
    const names = new Set(rest.map(({ fileName }) => fileName))
    rest = rest.filter(({ imports }) => imports.some(file => names.has(file)))
  }
  if (count > 0) throw new Error(`These parts need each other: ${rest.map(({ name }) => name).join(', ')}`)
}

/** Returns all scripts that a page's own script can ever need. */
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

/**
 * Puts the scripts that write PDF files before the others. After a document was opened, the scripts are loaded in this
 * order, so a file can soon be saved without a connection. Other documents are written by scripts of the start.
 */
function savingFirst(later: readonly Script[]): readonly Script[] {
  const saves = ({ moduleIds }: Script) => moduleIds.some(id => /\/pdf\/.*(-saving|\/save-file)\.ts$/.test(id))
  const saving = new Set(later.filter(saves))
  for (const { imports } of saving) {
    for (const script of later) if (imports.includes(script.fileName)) saving.add(script)
  }
  return [...new Set([...saving, ...later])]
}

interface PageScripts {
  readonly start: string
  readonly first: readonly string[]
  readonly later: readonly Script[]
}

/**
 * Whether a script shows the toolbar. Such scripts are preloaded in the head of the page. The browser fetches the
 * others only when it reaches their elements.
 */
const showsBar = (file: string) => /^(page|start)-/.test(posix.basename(file))

function withParts(html: string, page: string, { start, first, later }: PageScripts): string {
  const address = (file: string) => posix.relative(posix.dirname(page), file)
  const early = first.filter(showsBar).map(file => `    <link rel="preload" as="script" href="${address(file)}" />\n`)
  const elements = [
    ...first.map(file => `<script async src="${address(file)}"></script>`),
    // Browsers ignore scripts of an unknown type. The page's loader fetches them when they are needed.
    ...later.map(({ fileName, imports }) => {
      const needed = later.flatMap((other, index) => (imports.includes(other.fileName) ? [index] : []))
      return `<script type="later" src="${address(fileName)}" data-needed="${needed.join(' ')}"></script>`
    }),
    `<script>scriptParts.start('${address(start)}')</script>`,
  ]
  return html
    .replace(/ *<script type="module".*\n/, '')
    .replace(/(?= *<\/head>)/, early.join(''))
    .replace(/(?= *<\/body>)/, elements.map(element => `    ${element}\n`).join(''))
}
