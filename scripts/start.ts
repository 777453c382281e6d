/** `npm start`: serves the pages during development. With `-- --host`, phones in the same network can open them too. */
import { createServer } from 'vite'
import { generateFiles } from './generated-files.ts'

const debugPage = 'editor91/debug/editor_debug.html'

// The server ends together with the command that started it.
process.on('disconnect', () => process.exit())
generateFiles()
const server = await createServer({ server: { host: process.argv.includes('--host') } })
await server.listen()
const { local = [], network = [] } = server.resolvedUrls ?? {}
for (const address of [...local, ...network]) console.log(`Open ${address}${debugPage}`)
