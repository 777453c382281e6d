/** `npm run build`: the pages that apps ship, in `dist/`. */
import { writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { buildPages } from './build-pages.ts'
import { generateFiles } from './generated-files.ts'
import { collectLicences } from './licences.ts'

generateFiles()
const directory = fileURLToPath(new URL('../dist', import.meta.url))
const moduleFiles = await buildPages({ directory, minify: true, debugPages: false, publicFiles: 'copied' })
writeFileSync(`${directory}/licences.txt`, collectLicences(moduleFiles))
console.log('The pages are in dist/')
