import type { Plugin } from 'vite'
import { bundle, oldLanguage } from './bundle.ts'
import { sourceFile } from './pages.ts'

/**
 * Addresses of the scripts that are built on their own. Each is built from the TypeScript module with the same path.
 */
export const classicScripts = [
  'web-apps/apps/api/documents/api.js',
  'pdf_editor/web/form-scripts-worker.js',
  // Pages load these before their own scripts, so that they run even if those fail. Built pages contain their code.
  'web-apps/apps/common/mobile/boot/page-start.js',
  'pdf_editor/web/page-start.js',
] as const

interface ClassicScript {
  code: string
  /** Absolute paths of all bundled modules. */
  moduleFiles: readonly string[]
}

export async function bundleClassicScript(
  address: string,
  options: { minify: boolean; sourcemap?: 'inline' },
): Promise<ClassicScript> {
  const entry = sourceFile(address.replace(/\.js$/, '.ts'))
  const { scripts } = await bundle({
    ...options,
    target: oldLanguage,
    // The name is required for the exports of a script, although these scripts have none.
    lib: { entry, formats: ['iife'], name: 'script' },
  })
  const { code, moduleIds } = scripts.find(({ isEntry }) => isEntry)!
  return { code, moduleFiles: moduleIds }
}

/**
 * Returns a plugin that serves the scripts during development, and reloads the pages when one of their modules changes.
 */
export function serveClassicScripts(): Plugin {
  return {
    name: 'classic-scripts',
    apply: 'serve',
    configureServer(server) {
      const current = new Map<string, Promise<ClassicScript>>()
      const moduleFiles = new Map<string, readonly string[]>()
      server.watcher.on('all', (_event, file) => {
        const changed = classicScripts.filter(address => moduleFiles.get(address)?.includes(file))
        for (const address of changed) current.delete(address)
        if (changed.length > 0) server.ws.send({ type: 'full-reload' })
      })
      server.middlewares.use((request, response, next) => {
        const address = classicScripts.find(script => request.url?.split('?')[0] === `/${script}`)
        if (!address) return next()
        const bundled = current.get(address) ?? bundleClassicScript(address, { minify: false, sourcemap: 'inline' })
        current.set(address, bundled)
        bundled.then(
          script => {
            moduleFiles.set(address, script.moduleFiles)
            response.setHeader('Content-Type', 'text/javascript; charset=utf-8')
            response.setHeader('Cache-Control', 'no-cache')
            response.end(script.code)
          },
          (error: unknown) => {
            current.delete(address)
            next(error)
          },
        )
      })
    },
  }
}
