/** `npm start`: serves the pages while they are being worked on; with `-- --host` for phones in the same network too. */
import { existsSync } from 'node:fs'
import { createServer } from 'vite'
import { generateFiles } from './generated-files.ts'
import { findPages, sourceFile } from './pages.ts'

const debugPage = 'editor91/debug/editor_debug.html'

generateFiles()
const server = await createServer({ server: { host: process.argv.includes('--host') } })
await server.listen()
const pages = existsSync(sourceFile(debugPage)) ? [debugPage] : findPages({ debugPages: true })
const { local = [], network = [] } = server.resolvedUrls ?? {}
for (const address of [...local, ...network]) for (const page of pages) console.log(`Open ${address}${page}`)
