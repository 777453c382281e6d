import { existsSync } from 'node:fs'
import { cp, mkdir, readdir, rm, symlink, writeFile } from 'node:fs/promises'
import { dirname, posix } from 'node:path'
import { buildApplications } from './build-applications.ts'
import { asClassicPage, bundle, type BuiltFiles, oldLanguage } from './bundle.ts'
import { bundleClassicScript, classicScripts } from './classic-scripts.ts'
import {
  debugFolder,
  findDebugPages,
  findPages,
  hostPage,
  isApplication,
  loaderAddress,
  publicRoot,
  sourceFile,
} from './pages.ts'

interface BuildOptions {
  /** Folder for the pages. It is emptied first. */
  directory: string
  minify: boolean
  /** How fonts and other files of `public/` get into the folder. Links are faster, but only work on this machine. */
  publicFiles: 'copied' | 'linked'
}

/**
 * Builds the pages that apps ship. Each has one script and one style sheet of its own, named like the page and in the
 * same folder; only the applications share theirs. Returns the paths of all bundled modules.
 */
export async function buildPages({ directory, minify, publicFiles }: BuildOptions): Promise<string[]> {
  const pages = findPages()
  const [built, scripts] = await Promise.all([
    Promise.all([
      buildApplications(pages.filter(isApplication), minify),
      ...pages.filter(page => !isApplication(page)).map(page => buildPage(page, minify)),
    ]),
    Promise.all(classicScripts.map(address => bundleClassicScript(address, { minify }))),
  ])
  const files = new Map(built.flatMap(part => [...part.files]))
  const codes = new Map<string, string>(classicScripts.map((address, index) => [address, scripts[index]!.code]))
  for (const page of pages) {
    const html = carryStartScript(String(files.get(page)), page, codes)
    files.set(page, html)
    const second = loaderAddress(page)
    if (second) files.set(second, html)
  }
  for (const [address, code] of codes) if (!isStartScript(address)) files.set(address, code)

  await rm(directory, { recursive: true, force: true })
  await writeFiles(files, directory)
  if (existsSync(publicRoot)) {
    if (publicFiles === 'linked') await linkFiles(publicRoot, directory)
    else await cp(publicRoot, directory, { recursive: true })
  }
  return [...built, ...scripts].flatMap(({ moduleFiles }) => moduleFiles)
}

/** Adds the developers' pages to a folder. They share scripts that are modules, so they don't run from disk. */
export async function addDebugPages({ directory, minify }: Pick<BuildOptions, 'directory' | 'minify'>): Promise<void> {
  const pages = findDebugPages()
  const { scripts, others } = await bundle({
    minify,
    rolldownOptions: {
      input: pages.map(sourceFile),
      output: {
        entryFileNames: `${debugFolder}scripts/[name]-[hash].js`,
        chunkFileNames: `${debugFolder}scripts/[name]-[hash].js`,
        assetFileNames: `${debugFolder}scripts/[name]-[hash][extname]`,
      },
    },
  })
  const files = new Map<string, string | Uint8Array>(others.map(({ fileName, source }) => [fileName, source]))
  for (const { fileName, code } of scripts) files.set(fileName, code)
  const codes = new Map<string, string>()
  for (const address of classicScripts.filter(isStartScript)) {
    codes.set(address, (await bundleClassicScript(address, { minify })).code)
  }
  for (const page of pages) files.set(page, carryStartScript(String(files.get(page)), page, codes))
  await writeFiles(files, directory)
}

async function writeFiles(files: ReadonlyMap<string, string | Uint8Array>, directory: string): Promise<void> {
  for (const [address, content] of files) {
    await mkdir(dirname(`${directory}/${address}`), { recursive: true })
    await writeFile(`${directory}/${address}`, content)
  }
}

async function buildPage(page: string, minify: boolean): Promise<BuiltFiles> {
  const name = page.replace(/\.html$/, '')
  const { scripts, others } = await bundle({
    minify,
    ...(page === hostPage && { target: oldLanguage }),
    rolldownOptions: {
      input: sourceFile(page),
      output: {
        codeSplitting: false,
        entryFileNames: `${name}.js`,
        assetFileNames: asset =>
          asset.names.some(file => file.endsWith('.css')) ? `${name}.css` : 'assets/[name]-[hash][extname]',
      },
    },
  })
  const files = new Map<string, string | Uint8Array>(others.map(({ fileName, source }) => [fileName, source]))
  for (const { fileName, code } of scripts) files.set(fileName, asClassicScript(code))
  files.set(page, asClassicPage(String(files.get(page)), page, files.keys()))
  return { files, moduleFiles: scripts.flatMap(({ moduleIds }) => moduleIds) }
}

/**
 * Turns the code of a module into a classic script. As in a module, the code may use `await`, and an error that stops
 * it reaches the window.
 */
function asClassicScript(code: string): string {
  return `(async function (importMeta) {
'use strict'
${code.replaceAll('import.meta', 'importMeta')}
})({ url: document.currentScript.src }).catch(error => queueMicrotask(() => { throw error }))
`
}

const isStartScript = (address: string) => address.endsWith('/page-start.js')

/**
 * Inserts the code of the script that starts a page into the page itself. Otherwise a cache could combine the page with
 * an older script.
 */
function carryStartScript(html: string, page: string, codes: ReadonlyMap<string, string>): string {
  return html.replace(/<script src="([^"]+)"><\/script>/g, (element, source: string) => {
    const address = posix.join(posix.dirname(page), source)
    const code = isStartScript(address) && codes.get(address)
    return code ? `<script>${code.replaceAll('</script', '<\\/script')}</script>` : element
  })
}

/**
 * Fills a folder with links to the files of another. Subfolders are created instead of linked, so that further files
 * can be added to them.
 */
export async function linkFiles(from: string, to: string): Promise<void> {
  await mkdir(to, { recursive: true })
  const entries = await readdir(from, { withFileTypes: true })
  await Promise.all(
    entries.map(entry => {
      const pathIn = (folder: string) => `${folder}/${entry.name}`
      return entry.isDirectory() ? linkFiles(pathIn(from), pathIn(to)) : symlink(pathIn(from), pathIn(to))
    }),
  )
}
