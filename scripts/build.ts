/** `npm run build`: the pages that apps ship, in `dist/`. */
import { fileURLToPath } from 'node:url'
import { buildPages } from './build-pages.ts'
import { generateFiles } from './generated-files.ts'

generateFiles()
await buildPages({ directory: fileURLToPath(new URL('../dist', import.meta.url)), minify: true, debugPages: false })
console.log('The pages are in dist/')
