import { build, type Plugin } from 'vite'
import { sourceFile } from './pages.ts'

/**
 * Host pages load the embedding interface as one classic script, so that its global stands before the next script of
 * the page runs.
 */
export const embeddingScriptAddress = 'web-apps/apps/api/documents/api.js'
const entry = sourceFile('web-apps/apps/api/documents/api.ts')

interface ClassicScript {
  code: string
  /** Absolute paths of everything that went in. */
  moduleFiles: readonly string[]
}

export async function bundleEmbeddingScript(options: { minify: boolean }): Promise<ClassicScript> {
  const result = await build({
    configFile: false,
    logLevel: 'warn',
    build: {
      write: false,
      copyPublicDir: false,
      minify: options.minify,
      sourcemap: options.minify ? false : 'inline',
      rolldownOptions: { input: entry, output: { format: 'iife' } },
    },
  })
  const outputs = Array.isArray(result) ? result : 'output' in result ? [result] : []
  for (const file of outputs.flatMap(output => output.output)) {
    if (file.type === 'chunk' && file.isEntry) return { code: file.code, moduleFiles: file.moduleIds }
  }
  throw new Error(`${entry} gave no script`)
}

/** Serves the script while developing, and reloads the pages when one of its modules changes. */
export function serveEmbeddingScript(): Plugin {
  return {
    name: 'embedding-script',
    apply: 'serve',
    configureServer(server) {
      let current: Promise<ClassicScript> | undefined
      let moduleFiles: readonly string[] = []
      server.watcher.on('all', (_event, file) => {
        if (!moduleFiles.includes(file)) return
        current = undefined
        server.ws.send({ type: 'full-reload' })
      })
      server.middlewares.use((request, response, next) => {
        if (request.url?.split('?')[0] !== `/${embeddingScriptAddress}`) return next()
        current ??= bundleEmbeddingScript({ minify: false })
        current.then(
          script => {
            moduleFiles = script.moduleFiles
            response.setHeader('Content-Type', 'text/javascript; charset=utf-8')
            response.setHeader('Cache-Control', 'no-cache')
            response.end(script.code)
          },
          (error: unknown) => {
            current = undefined
            next(error)
          },
        )
      })
    },
  }
}
