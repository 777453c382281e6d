/**
 * Writes the two font folders that the pages are served with, out of the font packages: `node scripts/build-fonts.ts`.
 * Each holds the registry file, the font files under numbers, and a picture of every family's name for the font lists.
 */
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import './source-imports.ts'

const { FontData, ModuleFace } = await import('../src/engine/common/libfont/font-engine/font-module.ts')
const { rasterizeOutline } = await import('../src/engine/common/libfont/font-engine/glyph-raster.ts')

const fromHere = (path: string) => fileURLToPath(new URL(path, import.meta.url))
const outputFolder = fromHere('../public/assets/editor91/v104/fonts')

/** A file of a font package, such as `arimo/400Regular`. */
type FontFile = string

interface Family {
  name: string
  /** Regular, italic, bold, and both; a family may have fewer. */
  files: FontFile[]
}

const fourStyles = (family: string): FontFile[] =>
  ['400Regular', '400Regular_Italic', '700Bold', '700Bold_Italic'].map(style => `${family}/${style}`)

/** Families that both editions need for the writing systems that their other fonts lack. */
const monoplex: Family = { name: 'Monoplex KR', files: ['nanum-gothic-coding/400Regular'] }
const arabic: Family = { name: 'Noto Sans Arabic', files: ['noto-sans-arabic/400Regular'] }
const symbols: Family = { name: 'Noto Sans Symbols 2', files: ['noto-sans-symbols-2/400Regular'] }
const tibetan: Family = { name: 'Noto Serif Tibetan', files: ['noto-serif-tibetan/400Regular'] }
const simSun: Family = { name: 'SimSun', files: ['noto-serif-sc/400Regular'] }

/** The files are numbered in this order. */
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
    { name: 'WenQuanYi Micro Hei Mono', files: ['noto-sans-sc/400Regular'] },
    { name: 'FangSong_GB2312', files: ['noto-serif-sc/300Light'] },
    simSun,
    { name: 'KaiTi_GB2312', files: ['noto-serif-sc/500Medium'] },
    { name: 'SimHei', files: ['noto-sans-sc/500Medium'] },
  ],
  gg: [
    { name: 'Arial', files: fourStyles('arimo') },
    { name: 'Calibri', files: fourStyles('carlito') },
    { name: 'Cambria', files: fourStyles('caladea') },
    { name: 'Cambria Math', files: ['stix-two-math/400Regular'] },
    { name: 'Courier New', files: fourStyles('cousine') },
    monoplex,
    arabic,
    symbols,
    tibetan,
    simSun,
    { name: 'Times New Roman', files: fourStyles('tinos') },
  ],
}

/** These declare lines for a screen or for the tallest sign, far higher than those of the font they stand in for. */
const withTypographicLines = ['arimo', 'noto-sans-sc', 'noto-serif-sc', 'stix-two-math']

for (const [edition, families] of Object.entries(editions)) {
  const folder = `${outputFolder}/${edition}`
  rmSync(folder, { recursive: true, force: true })
  mkdirSync(`${folder}/fonts`, { recursive: true })
  const ids = families.flatMap(family => family.files).map((file, index) => {
    const id = String(index).padStart(3, '0')
    writeFileSync(`${folder}/fonts/${id}.json`, readFontFile(file))
    return id
  })
  writeFileSync(`${folder}/fonts_thumbnail.png.bin`, thumbnailSprite(families))
  // Last, because its presence tells that the folder is complete.
  writeFileSync(`${folder}/AllFonts.js`, registryFile(ids, families))
}

function readFontFile(file: FontFile): Uint8Array {
  const [family, style] = file.split('/') as [string, string]
  const folder = fromHere(`../node_modules/@expo-google-fonts/${family}/${style}`)
  const { main } = JSON.parse(readFileSync(`${folder}/../package.json`, 'utf8'))
  void main
  return new Uint8Array()
}
