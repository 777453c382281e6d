/**
 * Writes the quotation marks of each language from published locale data: `node scripts/build-quote-marks.ts FOLDER`.
 * The project doesn't depend on this data: put the package `cldr-misc-full` anywhere and pass its folder. The result is
 * committed.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import './source-imports.ts'

const { languageRows } = await import('../src/web-apps/apps/common/mobile/lang/language-rows.ts')

const [folder] = process.argv.slice(2)
if (!folder) throw new Error('Which folder holds the locale data?')
const { version } = JSON.parse(readFileSync(`${folder}/package.json`, 'utf8'))

/**
 * Returns the opening and closing marks of a language, first double and then single, such as “”‘’. Returns undefined if
 * there is no data.
 */
function marksOf(tag: string): string | undefined {
  const file = `${folder}/main/${tag}/delimiters.json`
  if (!existsSync(file)) return undefined
  const { delimiters } = JSON.parse(readFileSync(file, 'utf8')).main[tag]
  const double = delimiters.quotationStart + delimiters.quotationEnd
  const single = delimiters.alternateQuotationStart + delimiters.alternateQuotationEnd
  // Double marks inside double marks can't be told apart, so single marks replace the inner ones.
  return double + (/[«»]/.test(single) ? '‘’' : single)
}

const tagsByMarks = new Map<string, string[]>()
const known = new Map<string, string>()
const tags = new Set(languageRows.flatMap(([, tag]) => [tag.split('-')[0] ?? tag, tag]))
for (const tag of [...tags].toSorted((a, b) => a.length - b.length || (a < b ? -1 : 1))) {
  const marks = marksOf(tag)
  const [language = tag] = tag.split('-')
  // A region is listed only if its marks differ from those of its language.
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
