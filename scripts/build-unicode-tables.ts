/**
 * Writes the General Category and Script tables from the Unicode data of the running Node: `node
 * scripts/build-unicode-tables.ts`. The result is committed, because web views have different Unicode versions.
 */
import { writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import './source-imports.ts'

/**
 * These imports are dynamic so that `source-imports.ts` has run before they are resolved. Static
 * imports would be resolved first.
 */
const { encodeBase64 } = await import('../src/engine/common/base/base64.ts')
const { PropertyTable } = await import('../src/engine/common/libfont/unicode/property-table.ts')

/**
 * The position of a category is its value in the table. The generated file doesn't contain this
 * list, so a different order would silently change the meaning of the values.
 */
const categories = 'Cc Cf Cn Co Cs Ll Lm Lo Lt Lu Mc Me Mn Nd Nl No Pc Pd Pe Pf Pi Po Ps Sc Sk Sm So Zl Zp Zs'.split(
  ' ',
)

/** ISO 15924 codes of all scripts in Unicode. */
const scripts = (
  'Adlm Aghb Ahom Arab Armi Armn Avst Bali Bamu Bass Batk Beng Berf Bhks Bopo Brah Brai Bugi Buhd Cakm Cans ' +
  'Cari Cham Cher Chrs Copt Cpmn Cprt Cyrl Deva Diak Dogr Dsrt Dupl Egyp Elba Elym Ethi Gara Geor Glag Gong ' +
  'Gonm Goth Gran Grek Gujr Gukh Guru Hang Hani Hano Hatr Hebr Hira Hluw Hmng Hmnp Hung Ital Java Kali Kana ' +
  'Kawi Khar Khmr Khoj Kits Knda Krai Kthi Lana Laoo Latn Lepc Limb Lina Linb Lisu Lyci Lydi Mahj Maka Mand ' +
  'Mani Marc Medf Mend Merc Mero Mlym Modi Mong Mroo Mtei Mult Mymr Nagm Nand Narb Nbat Newa Nkoo Nshu Ogam ' +
  'Olck Onao Orkh Orya Osge Osma Ougr Palm Pauc Perm Phag Phli Phlp Phnx Plrd Prti Rjng Rohg Runr Samr Sarb ' +
  'Saur Sgnw Shaw Shrd Sidd Sidt Sind Sinh Sogd Sogo Sora Soyo Sund Sunu Sylo Syrc Tagb Takr Tale Talu Taml ' +
  'Tang Tavt Tayo Telu Tfng Tglg Thaa Thai Tibt Tirh Tnsa Todr Tols Toto Tutg Ugar Vaii Vith Wara Wcho Xpeo ' +
  'Xsux Yezi Yiii Zanb Zinh Zyyy'
).split(' ')
/** Script code of unassigned, private-use and surrogate code points. */
const unknownScript = 'Zzzz'

/**
 * The flag `u` is required for `\p`, and makes characters above U+FFFF count as one. A value that
 * the running Node doesn't know throws here, before anything is written.
 */
function testOf(property: string, value: string): (character: string) => boolean {
  const pattern = new RegExp(`^\\p{${property}=${value}}$`, 'u')
  return character => pattern.test(character)
}

/**
 * Gives each code point the index of the test that it passes. At most one test may match a
 * character, because otherwise the result would depend on the character before it.
 */
function packTable(tests: ((character: string) => boolean)[]): { bytes: string; words: string } {
  let last = 0
  const { bytes, words } = PropertyTable.build(codePoint => {
    const character = String.fromCodePoint(codePoint)
    // Neighbouring characters mostly have the same value, so the last matching test is tried first.
    if (!tests[last]!(character)) last = tests.findIndex(test => test(character))
    if (last < 0) throw new Error(`U+${codePoint.toString(16)} has a value that is missing in the lists above`)
    return last
  })
  // Words are stored with the low byte first on every machine: 0x1234 becomes the bytes 34 12.
  const packed = new DataView(new ArrayBuffer(words.length * 2))
  words.forEach((word, index) => packed.setUint16(index * 2, word, true))
  return { bytes: encodeBase64(bytes), words: encodeBase64(new Uint8Array(packed.buffer)) }
}

const category = packTable(categories.map(name => testOf('gc', name)))
/**
 * The last test has the index `scripts.length`, which is where the generated list of codes has
 * `unknownScript`. Both must stay at the end.
 */
const script = packTable([
  ...scripts.map(code => testOf('sc', code)),
  character => ['Cn', 'Co', 'Cs'].some(name => testOf('gc', name)(character)),
])

// Both tables are complete at this point, so an error in either leaves the previous file
// untouched.
writeFileSync(
  fileURLToPath(new URL('../src/engine/common/libfont/unicode/tables.ts', import.meta.url)),
  `// Unicode ${process.versions.unicode}, written by scripts/build-unicode-tables.ts.
import { PropertyTable } from './property-table'

export const generalCategories = PropertyTable.fromBase64(
  '${category.bytes}',
  '${category.words}',
)

const codes =
  '${[...scripts, unknownScript].join(' ')}'

/** ISO 15924 codes of writing systems. The values of \`scripts\` are indexes into this list. */
export const scriptCodes: readonly string[] = codes.split(' ')

export const scripts = PropertyTable.fromBase64(
  '${script.bytes}',
  '${script.words}',
)
`,
)
