/**
 * Copies what the PDF library loads while it runs into the folder beside the PDF page: `node scripts/copy-pdf-resources.ts`.
 * These are its workers, the interpreter of form scripts, character maps, fonts, decoders, colour profiles and icons.
 */
import { cpSync, globSync, mkdirSync, rmSync } from 'node:fs'
import { basename } from 'node:path'
import { fileURLToPath } from 'node:url'
import { publicRoot } from './pages.ts'

const library = fileURLToPath(new URL('../node_modules/pdfjs-dist', import.meta.url))
const target = `${publicRoot}/pdf_editor/web/library`

rmSync(target, { recursive: true, force: true })
mkdirSync(`${target}/images`, { recursive: true })
for (const folder of ['cmaps', 'iccs', 'standard_fonts', 'wasm'])
  cpSync(`${library}/${folder}`, `${target}/${folder}`, { recursive: true })
for (const script of ['pdf.worker.min.mjs', 'pdf.sandbox.min.mjs'])
  cpSync(`${library}/legacy/build/${script}`, `${target}/${script}`)
for (const icon of globSync(`${library}/legacy/web/images/annotation-*.svg`))
  cpSync(icon, `${target}/images/${basename(icon)}`)
