import { globSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import type { Plugin } from 'vite'

/** The served root: the address of a page is its path below this folder. */
export const sourceRoot = fileURLToPath(new URL('../src', import.meta.url))
export const publicRoot = fileURLToPath(new URL('../public', import.meta.url))

/** Returns the path of the file at an address below the served root. */
export const sourceFile = (address: string) => `${sourceRoot}/${address}`

/** The page in which apps open documents of all kinds. Apps can also open PDF files in the smaller PDF page. */
export const hostPage = 'editor91/editor_inapp.html'

/** Folder of the developers' pages, which apps don't ship. */
export const debugFolder = 'editor91/debug/'

/** Returns the addresses of all pages that apps ship. A new page needs no entry anywhere. */
export const findPages = () => allPages().filter(page => !page.startsWith(debugFolder))

/** Returns the addresses of the developers' pages. */
export const findDebugPages = () => allPages().filter(page => page.startsWith(debugFolder))

const allPages = () => globSync('**/*.html', { cwd: sourceRoot }).sort()

/** Whether the page belongs to one of the editors, which share their scripts. */
export const isApplication = (page: string) => /^web-apps\/apps\/\w+editor\/mobile\/index\.html$/.test(page)

const editorPage = /(\/\w+editor\/mobile\/)index\.html$/

/**
 * Returns the second address of an editor's page, or undefined for other pages. Hosts with their own name or logo open
 * the page there. The same page is at both addresses, and its start script handles the differences.
 */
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
