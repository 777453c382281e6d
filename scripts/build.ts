/** `npm run build`: the pages that apps ship, in `dist/`. */
import { fileURLToPath } from 'node:url'
import { buildPages } from './build-pages.ts'
import { generateFiles } from './generated-files.ts'

generateFiles()
const directory = fileURLToPath(new URL('../dist', import.meta.url))
await buildPages({ directory, minify: true, debugPages: false, publicFiles: 'copied' })
console.log('The pages are in dist/')
