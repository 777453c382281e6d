import { globSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import type { Plugin } from 'vite'

/** The served root: the address of a page is its path below this folder. */
export const sourceRoot = fileURLToPath(new URL('../src', import.meta.url))
export const publicRoot = fileURLToPath(new URL('../public', import.meta.url))

/** The file at an address below the served root. */
export const sourceFile = (address: string) => `${sourceRoot}/${address}`

/** The page that apps open for all documents but PDF files. */
export const hostPage = 'editor91/editor_inapp.html'

/** Pages for developers, which no app gets. */
const debugFolder = 'editor91/debug/'

/** Addresses of all pages. A new page needs no entry anywhere. */
export function findPages(options: { debugPages: boolean }): string[] {
  const pages = globSync('**/*.html', { cwd: sourceRoot }).sort()
  return options.debugPages ? pages : pages.filter(page => !page.startsWith(debugFolder))
}

/** The pages of the three editors, which share their scripts. */
export const isApplication = (page: string) => /^web-apps\/apps\/\w+editor\/mobile\/index\.html$/.test(page)

const editorPage = /(\/\w+editor\/mobile\/)index\.html$/

/** Hosts with a name or logo of their own ask for the editors' pages here. What differs, the start script does. */
export const loaderAddress = (page: string): string | undefined =>
  editorPage.test(page) ? page.replace(editorPage, '$1index_loader.html') : undefined

/** Serves the editors' pages at their second addresses too. */
export function serveLoaderPages(): Plugin {
  return {
    name: 'loader-pages',
    configureServer(server) {
      server.middlewares.use((request, _response, next) => {
        request.url = request.url?.replace(/(\/\w+editor\/mobile\/)index_loader\.html/, '$1index.html')
        next()
      })
    },
  }
}
