import { build, type Plugin } from 'vite'

/**
 * Host pages load the embedding interface as one classic script, so that its global stands before the next script of
 * the page runs. This plugin makes that script out of its modules: on request while developing, as a file in a build.
 */
export function embeddingScript(options: { entry: string; address: string }): Plugin {
  let developing = false
  return {
    name: 'embedding-script',
    configResolved(config) {
      developing = config.command === 'serve'
    },
    configureServer(server) {
      let current: Promise<Bundle> | undefined
      let modules: readonly string[] = []
      server.watcher.on('all', (_event, file) => {
        if (!modules.includes(file)) return
        current = undefined
        server.ws.send({ type: 'full-reload' })
      })
      server.middlewares.use((request, response, next) => {
        if (request.url?.split('?')[0] !== `/${options.address}`) return next()
        const bundle = (current ??= bundleClassicScript(options.entry, { minify: false }))
        bundle.then(
          ({ code, moduleFiles }) => {
            modules = moduleFiles
            response.setHeader('Content-Type', 'text/javascript; charset=utf-8')
            response.setHeader('Cache-Control', 'no-cache')
            response.end(code)
          },
          (error: unknown) => {
            current = undefined
            response.statusCode = 500
            next(error)
          },
        )
      })
    },
    async generateBundle() {
      if (developing) return
      const { code } = await bundleClassicScript(options.entry, { minify: true })
      this.emitFile({ type: 'asset', fileName: options.address, source: code })
    },
  }
}

interface Bundle {
  code: string
  /** Absolute paths of everything that went in. */
  moduleFiles: readonly string[]
}

async function bundleClassicScript(entry: string, options: { minify: boolean }): Promise<Bundle> {
  const result = await build({
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    build: {
      write: false,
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
