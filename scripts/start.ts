/** `npm start`: serves the pages while they are being worked on; with `-- --host` for phones in the same network too. */
import { createServer } from 'vite'
import { generateFiles } from './generated-files.ts'

const debugPage = 'editor91/debug/editor_debug.html'

// Without the command that started it, the server would go on unseen.
process.on('disconnect', () => process.exit())
generateFiles()
const server = await createServer({ server: { host: process.argv.includes('--host') } })
await server.listen()
const { local = [], network = [] } = server.resolvedUrls ?? {}
for (const address of [...local, ...network]) console.log(`Open ${address}${debugPage}`)
