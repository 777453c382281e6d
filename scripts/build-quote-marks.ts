/**
 * Writes which quotation marks each language has, from published locale data. These are no dependency of the project; put the
 * package `cldr-misc-full` anywhere and name its folder: `node scripts/build-quote-marks.ts FOLDER`. The result is committed.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import './source-imports.ts'

const { languageRows } = await import('../src/web-apps/apps/common/mobile/lang/language-rows.ts')

const [folder] = process.argv.slice(2)
if (!folder) throw new Error('Which folder holds the locale data?')
const { version } = JSON.parse(readFileSync(`${folder}/package.json`, 'utf8'))

/** Opening and closing, double and single; undefined for a language without data. */
function marksOf(tag: string): string | undefined {
  const file = `${folder}/main/${tag}/delimiters.json`
  if (!existsSync(file)) return undefined
  const { delimiters } = JSON.parse(readFileSync(file, 'utf8')).main[tag]
  const double = delimiters.quotationStart + delimiters.quotationEnd
  const single = delimiters.alternateQuotationStart + delimiters.alternateQuotationEnd
  // Double ones inside of double ones can't be told from them.
  return double + (/[«»]/.test(single) ? '‘’' : single)
}

const tagsByMarks = new Map<string, string[]>()
const known = new Map<string, string>()
const tags = new Set(languageRows.flatMap(([, tag]) => [tag.split('-')[0] ?? tag, tag]))
for (const tag of [...tags].toSorted((a, b) => a.length - b.length || (a < b ? -1 : 1))) {
  const marks = marksOf(tag)
  const [language = tag] = tag.split('-')
  // A country is named where it differs from the language.
  if (marks === undefined || (known.get(language) ?? '“”‘’') === marks) continue
  known.set(tag, marks)
  tagsByMarks.set(marks, [...(tagsByMarks.get(marks) ?? []), tag])
}

const rows = [...tagsByMarks].map(([marks, found]) => `${marks} ${found.toSorted().join(' ')}`)
writeFileSync(
  fileURLToPath(new URL('../src/engine/word/text/typing/quote-mark-rows.ts', import.meta.url)),
  `// CLDR ${version}, written by scripts/build-quote-marks.ts.

/**
 * Opening and closing quotation marks, first double and then single, and the languages that use them. All other
 * languages use “”‘’.
 */
export const quoteMarkRows = \`
${rows.join('\n')}\`
`,
)
