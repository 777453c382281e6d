import { globSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'

const packagesFolder = fileURLToPath(new URL('../node_modules', import.meta.url))

/** Packages that are copied instead of bundled: the fonts and parts of the PDF library. */
const copiedPackages = [...globSync('@expo-google-fonts/*', { cwd: packagesFolder }), 'pdfjs-dist']

/** Returns the package that a module belongs to, or undefined for modules of this repository. */
function packageOf(moduleFile: string): string | undefined {
  return /.*\/node_modules\/((?:@[^/]+\/)?[^/]+)\//.exec(moduleFile)?.[1]
}

/** Returns the licences of all packages in the pages as one text. Throws an error if a package has none. */
export function collectLicences(moduleFiles: Iterable<string>): string {
  const bundledPackages = Array.from(moduleFiles, packageOf).filter(name => name !== undefined)
  const names = new Set([...bundledPackages, ...copiedPackages])
  return [...names]
    .sort()
    .map(licenceOf)
    .join(`\n\n${'='.repeat(80)}\n\n`)
}

function licenceOf(name: string): string {
  const folder = `${packagesFolder}/${name}`
  const files = globSync('**/{LICENSE,LICENCE,NOTICE,COPYING,license}*', { cwd: folder }).sort()
  if (files.length === 0) throw new Error(`The package ${name} has no licence file`)
  const { version } = JSON.parse(readFileSync(`${folder}/package.json`, 'utf8')) as { version: string }
  return [`${name} ${version}`, ...files.map(file => readFileSync(`${folder}/${file}`, 'utf8').trim())].join('\n\n')
}
