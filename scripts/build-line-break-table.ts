/**
 * Writes the table of line break classes: `node scripts/build-line-break-table.ts`. Browsers don't offer these classes,
 * so they come from the package that the tests compare with.
 */
import { writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import packed from 'linebreak/src/classes-trie-data.js'
import * as theirs from 'linebreak/src/classes.js'
import * as properties from 'linebreak/src/trie-properties.js'
import { UNICODE_VERSION } from 'linebreak/src/unicode-version.js'
import { UnicodeTrie } from 'unicode-trie'
import './source-imports.ts'

/**
 * Static imports run before any other code of a module. Loading these modules dynamically makes
 * sure that `source-imports.ts` has run before they are resolved.
 */
const { encodeBase64 } = await import('../src/engine/common/base/base64.ts')
const { LineBreak } = await import('../src/engine/common/libfont/unicode/line-break-classes.ts')
const { PropertyTable } = await import('../src/engine/common/libfont/unicode/property-table.ts')

/** Unicode line break classes that the rules treat like another class. */
const sameAs: Readonly<Record<string, keyof typeof LineBreak>> = {
  AI: 'AL',
  SA: 'AL',
  SG: 'AL',
  XX: 'AL',
  CJ: 'NS',
  NL: 'BK',
}
/**
 * The package maps names to numbers. The trie yields numbers, so the map is turned around.
 */
const names = new Map(Object.entries(theirs).map(([name, number]) => [number, name]))
const trie = new UnicodeTrie(packed)

/**
 * A trie value holds the class in the bits of `CLASS_MASK` and properties in other bits. Both are
 * translated to `LineBreak` values and joined into one number. The dotted circle is recognized by
 * its code point instead.
 */
function kindOf(codePoint: number): number {
  const value = trie.get(codePoint)
  const name = names.get(value & properties.CLASS_MASK)!
  // The cast hides unknown names from the type checker: a class that a newer package adds needs a
  // member in `LineBreak` or an entry in `sameAs`.
  let kind = LineBreak[sameAs[name] ?? (name as keyof typeof LineBreak)]
  if (value & properties.INITIAL_PUNCTUATION) kind |= LineBreak.isInitialQuote
  if (value & properties.FINAL_PUNCTUATION) kind |= LineBreak.isFinalQuote
  if (value & properties.EAST_ASIAN) kind |= LineBreak.isEastAsian
  if (value & properties.UNASSIGNED_EXTENDED_PICTOGRAPHIC) kind |= LineBreak.isFuturePictograph
  return codePoint === 0x25cc ? kind | LineBreak.isDottedCircle : kind
}

/**
 * Distinct kinds in the order in which `build` first meets them: the first gets index 0, the next
 * different one index 1. The table stores these small indexes instead of the sums. The list is
 * complete only once `build` has returned, and its order must match the table written with it.
 */
const kinds: number[] = []
const { bytes, words } = PropertyTable.build(codePoint => {
  const kind = kindOf(codePoint)
  if (!kinds.includes(kind)) kinds.push(kind)
  return kinds.indexOf(kind)
})
// List and table go into the same file, since neither can be read without the other. The words are
// written as raw bytes, in the byte order of the machine that runs the script.
writeFileSync(
  fileURLToPath(new URL('../src/engine/common/libfont/unicode/line-break-table.ts', import.meta.url)),
  `// Unicode ${UNICODE_VERSION}, written by scripts/build-line-break-table.ts.
import { PropertyTable } from './property-table'

/** Sums of \`LineBreak\` values. The values of \`lineBreakTable\` are indexes into this list. */
export const lineBreakKinds: readonly number[] = [
  ${kinds.join(', ')},
]

export const lineBreakTable = PropertyTable.fromBase64(
  '${encodeBase64(bytes)}',
  '${encodeBase64(new Uint8Array(words.buffer))}',
)
`,
)
