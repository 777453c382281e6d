import { build, type Plugin } from 'vite'
import { sourceFile } from './pages.ts'

/**
 * Scripts that stand alone, by the addresses at which pages load them. Each is made of the TypeScript module that stands
 * at the same place. A page that names one before its own script has it run first, whatever becomes of its own.
 */
export const classicScripts = [
  'web-apps/apps/api/documents/api.js',
  'web-apps/apps/common/mobile/boot/page-start.js',
  'pdf_editor/web/page-start.js',
  'pdf_editor/web/form-scripts-worker.js',
] as const

interface ClassicScript {
  code: string
  /** Absolute paths of everything that went in. */
  moduleFiles: readonly string[]
}

export async function bundleClassicScript(address: string, options: { minify: boolean }): Promise<ClassicScript> {
  const entry = sourceFile(address.replace(/\.js$/, '.ts'))
  const result = await build({
    configFile: false,
    logLevel: 'warn',
    build: {
      write: false,
      copyPublicDir: false,
      minify: options.minify,
      sourcemap: options.minify ? false : 'inline',
      // The name is for what a script exports, which is nothing.
      lib: { entry, formats: ['iife'], name: 'script' },
    },
  })
  const outputs = Array.isArray(result) ? result : 'output' in result ? [result] : []
  for (const file of outputs.flatMap(output => output.output)) {
    if (file.type === 'chunk' && file.isEntry) return { code: file.code, moduleFiles: file.moduleIds }
  }
  throw new Error(`${entry} gave no script`)
}

/** Serves the scripts while developing, and reloads the pages when one of their modules changes. */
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
        const bundled = current.get(address) ?? bundleClassicScript(address, { minify: false })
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
