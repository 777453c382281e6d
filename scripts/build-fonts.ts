/**
 * Builds two font folders from the font packages: `node scripts/build-fonts.ts`. They are served with the pages.
 * Each folder contains the registry file, numbered font files, and a picture of each family's name for the font lists.
 */
import { existsSync, mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { codePointsOf, drawLetters, type FontFile, openFont, readPackagedFont } from './packaged-fonts.ts'
import { publicRoot } from './pages.ts'

const fontFolder = 'assets/editor91/v104/fonts'

/** Size and text position of the picture of a family's name, in pixels. Lists show it at half this size. */
const thumbnail = { width: 600, height: 56, fontSize: 32, baseline: 38 }

interface Family {
  name: string
  /** Regular, italic, bold and bold italic files. A family may have fewer. */
  files: FontFile[]
}

const fourStyles = (family: string): FontFile[] =>
  ['400Regular', '400Regular_Italic', '700Bold', '700Bold_Italic'].map(style => `${family}/${style}`)

// Families that both editions need for writing systems that their other fonts lack.
const monoplex: Family = { name: 'Monoplex KR', files: ['nanum-gothic-coding/400Regular'] }
const arabic: Family = { name: 'Noto Sans Arabic', files: ['noto-sans-arabic/400Regular'] }
const symbols: Family = { name: 'Noto Sans Symbols 2', files: ['noto-sans-symbols-2/400Regular'] }
const tibetan: Family = { name: 'Noto Serif Tibetan', files: ['noto-serif-tibetan/400Regular'] }
const simSun: Family = { name: 'SimSun', files: ['noto-serif-sc/400Regular'] }
const microHei: Family = { name: 'WenQuanYi Micro Hei Mono', files: ['noto-sans-sc/400Regular'] }

/** Font of equations. No other font here has their letters. */
const cambriaMath: Family = { name: 'Cambria Math', files: ['stix-two-math/400Regular'] }

/**
 * Families for other characters that phone keyboards can type. They come after the older families, because documents
 * and apps know the files of those by number.
 */
const keyboardFamilies: Family[] = [
  { name: 'Noto Emoji', files: ['noto-emoji/400Regular'] },
  { name: 'Noto Sans Thai', files: ['noto-sans-thai/400Regular'] },
  { name: 'Noto Sans Devanagari', files: ['noto-sans-devanagari/400Regular'] },
  { name: 'Noto Sans Bengali', files: ['noto-sans-bengali/400Regular'] },
  { name: 'Noto Sans Tamil', files: ['noto-sans-tamil/400Regular'] },
]

/** Font families of each edition. Their files are numbered in this order. */
const editions: Record<string, Family[]> = {
  cn: [
    { name: 'Arial', files: ['arimo/400Regular'] },
    { name: 'Calibri', files: ['carlito/400Regular'] },
    { name: 'Courier New', files: ['cousine/400Regular'] },
    monoplex,
    arabic,
    symbols,
    tibetan,
    { name: 'Times New Roman', files: ['tinos/400Regular'] },
    microHei,
    { name: 'FangSong_GB2312', files: ['noto-serif-sc/300Light'] },
    simSun,
    { name: 'KaiTi_GB2312', files: ['noto-serif-sc/500Medium'] },
    { name: 'SimHei', files: ['noto-sans-sc/500Medium'] },
    ...keyboardFamilies,
    cambriaMath,
  ],
  gg: [
    { name: 'Arial', files: fourStyles('arimo') },
    { name: 'Calibri', files: fourStyles('carlito') },
    { name: 'Cambria', files: fourStyles('caladea') },
    cambriaMath,
    { name: 'Courier New', files: fourStyles('cousine') },
    monoplex,
    arabic,
    symbols,
    tibetan,
    simSun,
    { name: 'Times New Roman', files: fourStyles('tinos') },
    ...keyboardFamilies,
    microHei,
  ],
}

/**
 * Font packages whose declared line heights are made for screens or the tallest character, and far exceed those of the
 * fonts they replace. Their typographic line heights are used instead.
 */
const withTypographicLines = ['arimo', 'noto-sans-sc', 'noto-serif-sc', 'stix-two-math']

for (const [edition, families] of Object.entries(editions)) {
  const folder = `${publicRoot}/${fontFolder}/${edition}`
  // Pages and tests may be reading the old folder, and another run may write at the same time.
  const written = `${folder}-${process.pid}`
  writeEdition(written, families)
  const old = `${written}-old`
  if (existsSync(folder)) renameSync(folder, old)
  renameSync(written, folder)
  rmSync(old, { recursive: true, force: true })
}

function writeEdition(folder: string, families: Family[]): void {
  rmSync(folder, { recursive: true, force: true })
  mkdirSync(`${folder}/fonts`, { recursive: true })
  const files = families.flatMap(family => family.files)
  const ids = files.map((_, index) => String(index).padStart(3, '0'))
  files.forEach((file, index) => writeFileSync(`${folder}/fonts/${ids[index]}.json`, readFontFile(file)))
  // Font lists show the families in the order of the registry, and find their pictures by this order.
  const listed = families.toSorted((one, other) => (one.name < other.name ? -1 : 1))
  writeFileSync(`${folder}/fonts_thumbnail.png.bin`, thumbnailSprite(listed))
  // The registry is written last, because its presence means that the folder is complete.
  writeFileSync(`${folder}/AllFonts.js`, registryFile(ids, files, listed))
}

function readFontFile(file: FontFile): Uint8Array<ArrayBuffer> {
  const bytes = readPackagedFont(file)
  return withTypographicLines.some(family => file.startsWith(`${family}/`)) ? copyTypographicLines(bytes) : bytes
}

function registryFile(ids: string[], allFiles: FontFile[], families: Family[]): string {
  const rows = families.map(({ name, files }) => {
    const styles = [0, 1, 2, 3].flatMap(style => {
      const file = files[style]
      return file === undefined ? [-1, -1] : [allFiles.indexOf(file), 0]
    })
    return JSON.stringify([name, ...styles])
  })
  return [
    'window["__all_fonts_js_version__"] = 2;',
    `window["__fonts_files"] = ${JSON.stringify(ids)};`,
    `window["__fonts_infos"] = [\n${rows.join(',\n')}\n];`,
    '',
  ].join('\n')
}

/**
 * Copies the typographic line metrics of `font` into all fields that programs read. Changes and returns `font` itself.
 */
function copyTypographicLines(font: Uint8Array<ArrayBuffer>): Uint8Array<ArrayBuffer> {
  const view = new DataView(font.buffer)
  const tables = new Map(
    Array.from({ length: view.getUint16(4) }, (_, index) => {
      const entry = 12 + index * 16
      const tag = String.fromCharCode(...font.subarray(entry, entry + 4))
      return [tag, { entry, offset: view.getUint32(entry + 8), length: view.getUint32(entry + 12) }]
    }),
  )
  const os2 = tables.get('OS/2')!
  const hhea = tables.get('hhea')!
  const [ascender, descender, lineGap] = [68, 70, 72].map(at => view.getInt16(os2.offset + at)) as [
    number,
    number,
    number,
  ]
  view.setUint16(os2.offset + 74, ascender)
  view.setUint16(os2.offset + 76, -descender)
  view.setInt16(hhea.offset + 4, ascender)
  view.setInt16(hhea.offset + 6, descender)
  view.setInt16(hhea.offset + 8, lineGap)

  for (const { entry, offset, length } of [os2, hhea]) view.setUint32(entry + 4, checksum(view, offset, length))
  const adjustment = tables.get('head')!.offset + 8
  view.setUint32(adjustment, 0)
  view.setUint32(adjustment, 0xb1b0afba - checksum(view, 0, font.length))
  return font
}

/** Returns the sum of all 32-bit words, modulo 2³². An incomplete last word is padded with zeros. */
function checksum(view: DataView, offset: number, length: number): number {
  let sum = 0
  for (let at = offset; at < offset + length; at += 4) {
    const rest = offset + length - at
    let word = 0
    if (rest >= 4) word = view.getUint32(at)
    else for (let i = 0; i < rest; i++) word += view.getUint8(at + i) * 2 ** (24 - 8 * i)
    sum = (sum + word) % 2 ** 32
  }
  return sum
}

/**
 * Returns the pictures of all family names, one below the other, with one byte of coverage for each pixel. A 0 is
 * followed by the length of a run of blank pixels. The data begins with the width and height of a picture and the
 * number of pictures.
 */
function thumbnailSprite(families: Family[]): Uint8Array {
  const bytes: number[] = []
  for (const value of [thumbnail.width, thumbnail.height, families.length])
    bytes.push(value >>> 24, (value >>> 16) & 0xff, (value >>> 8) & 0xff, value & 0xff)
  let blanks = 0
  const endRun = () => {
    if (blanks > 0) bytes.push(0, blanks)
    blanks = 0
  }
  for (const family of families) {
    for (const coverage of drawFamilyName(family)) {
      if (coverage > 0) {
        endRun()
        bytes.push(coverage)
      } else if (++blanks === 255) endRun()
    }
  }
  endRun()
  return Uint8Array.from(bytes)
}

function drawFamilyName({ name, files }: Family): Uint8Array {
  const characters = codePointsOf(name)
  // Some fonts have no Latin letters, so their names are drawn in another font.
  const face = [files[0]!, 'arimo/400Regular']
    .map(file => openFont(readFontFile(file)))
    .find(candidate => characters.every(character => candidate.glyphIndex(character) > 0))!
  return drawLetters(face, name, thumbnail)
}
