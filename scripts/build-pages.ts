import { existsSync } from 'node:fs'
import { copyFile, cp, mkdir, readdir, rm, symlink, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { build, type Plugin } from 'vite'
import { buildApplications } from './build-applications.ts'
import { bundleClassicScript, classicScripts } from './classic-scripts.ts'
import { findPages, isApplication, loadEarly, loaderAddress, publicRoot, sourceFile, sourceRoot } from './pages.ts'

interface BuildOptions {
  /** Emptied first. */
  directory: string
  minify: boolean
  debugPages: boolean
  /** Fonts and other files of `public/` are large: folders that stay on this machine get links to them. */
  publicFiles: 'copied' | 'linked'
}

/**
 * Builds every page with one script and one style sheet of its own, named like the page and standing beside it; only the
 * three applications share theirs.
 * Apps open these pages from disk too, where browsers refuse module scripts: the scripts are classic ones.
 * Answers the paths of all modules that went in.
 */
export async function buildPages({ directory, minify, debugPages, publicFiles }: BuildOptions): Promise<string[]> {
  await rm(directory, { recursive: true, force: true })
  await mkdir(directory, { recursive: true })
  const pages = findPages({ debugPages })
  const [applications, others] = [pages.filter(isApplication), pages.filter(page => !isApplication(page))]
  const builds = [
    buildApplications(applications, directory, minify),
    ...others.map(page => buildPage(page, directory, minify)),
    ...classicScripts.map(address => buildClassicScript(address, directory, minify)),
  ]
  // When one fails, nothing may still be written while the caller cleans up.
  await Promise.allSettled(builds)
  const moduleFiles = (await Promise.all(builds)).flat()
  for (const page of pages) {
    const second = loaderAddress(page)
    if (second) await copyFile(`${directory}/${page}`, `${directory}/${second}`)
  }
  if (!existsSync(publicRoot)) return moduleFiles
  if (publicFiles === 'linked') await linkFiles(publicRoot, directory)
  else await cp(publicRoot, directory, { recursive: true })
  return moduleFiles
}

/** The folders are real ones, for the pages have files in some of them. */
async function linkFiles(from: string, to: string): Promise<void> {
  await mkdir(to, { recursive: true })
  const entries = await readdir(from, { withFileTypes: true })
  await Promise.all(
    entries.map(entry => {
      const place = (folder: string) => `${folder}/${entry.name}`
      return entry.isDirectory() ? linkFiles(place(from), place(to)) : symlink(place(from), place(to))
    }),
  )
}

async function buildClassicScript(address: string, directory: string, minify: boolean): Promise<readonly string[]> {
  const { code, moduleFiles } = await bundleClassicScript(address, { minify })
  const file = `${directory}/${address}`
  await mkdir(dirname(file), { recursive: true })
  await writeFile(file, code)
  return moduleFiles
}

async function buildPage(page: string, directory: string, minify: boolean): Promise<readonly string[]> {
  const name = page.replace(/\.html$/, '')
  const moduleFiles: string[] = []
  await build({
    configFile: false,
    root: sourceRoot,
    base: './',
    // Warnings tell of classic scripts and size, both meant; the compiler reports the rest.
    logLevel: 'error',
    plugins: [classicPageScript(moduleFiles)],
    build: {
      outDir: directory,
      emptyOutDir: false,
      copyPublicDir: false,
      minify,
      modulePreload: false,
      rolldownOptions: {
        input: sourceFile(page),
        output: {
          codeSplitting: false,
          entryFileNames: `${name}.js`,
          assetFileNames: asset =>
            asset.names.some(file => file.endsWith('.css')) ? `${name}.css` : 'assets/[name]-[hash][extname]',
        },
      },
    },
  })
  return moduleFiles
}

/**
 * Turns the one module script of a page into a classic script, in the file and where the page names it.
 * @param moduleFiles gets the paths of its modules
 */
function classicPageScript(moduleFiles: string[]): Plugin {
  return {
    name: 'classic-page-script',
    enforce: 'post',
    generateBundle(_options, bundle) {
      for (const chunk of Object.values(bundle)) {
        if (chunk.type !== 'chunk') continue
        chunk.code = asClassicScript(chunk.code)
        moduleFiles.push(...chunk.moduleIds)
      }
    },
    transformIndexHtml: {
      order: 'post',
      handler: (html, { bundle = {}, path }) =>
        html
          .replace(/<script type="module" crossorigin/g, '<script defer')
          .replace(/<link rel="stylesheet" crossorigin/g, '<link rel="stylesheet"')
          .replace(
            '</title>',
            `$&${loadEarly(
              Object.keys(bundle).filter(file => file.endsWith('.wasm')),
              path,
            )}`,
          ),
    },
  }
}

/** As in a module, the code may await something while it starts, and an error that stops it reaches the window. */
function asClassicScript(code: string): string {
  return `(async function (importMeta) {
'use strict'
${code.replaceAll('import.meta', 'importMeta')}
})({ url: document.currentScript.src }).catch(error => queueMicrotask(() => { throw error }))
`
}
