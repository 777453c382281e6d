/** `npm run build`: builds the pages that apps ship into `dist/`. */
import { writeFileSync } from 'node:fs'
import { buildPages } from './build-pages.ts'
import { generateFiles } from './generated-files.ts'
import { collectLicences } from './licences.ts'
import { licencesFile, shippedFolder } from './shipped-pages.ts'
import { checkUnusedCode } from './unused-code.ts'

generateFiles()
/**
 * The build returns the paths of the modules that it bundled. The check for unused code and the
 * licences both work from this list, so they have to follow it.
 */
const moduleFiles = await buildPages({ directory: shippedFolder, minify: true, publicFiles: 'copied' })
checkUnusedCode(moduleFiles)
writeFileSync(licencesFile, collectLicences(moduleFiles))
console.log('The pages are in dist/')
