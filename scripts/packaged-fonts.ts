/** Reads fonts from packages, and draws text with them. */
import { readdirSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import './source-imports.ts'

const { FontData, ModuleFace } = await import('../src/engine/common/libfont/font-engine/font-module.ts')
const { rasterizeOutline } = await import('../src/engine/common/libfont/font-engine/glyph-raster.ts')

type Face = NonNullable<ReturnType<typeof ModuleFace.open>>

/** Path of a font in the font packages, such as `arimo/400Regular`. */
export type FontFile = string

export function readPackagedFont(file: FontFile): Uint8Array<ArrayBuffer> {
  const folder = fileURLToPath(new URL(`../node_modules/@expo-google-fonts/${file}`, import.meta.url))
  const name = readdirSync(folder).find(entry => entry.endsWith('.ttf'))
  if (!name) throw new Error(`the package of ${file} has no font file`)
  return new Uint8Array(readFileSync(`${folder}/${name}`))
}

export const openFont = (bytes: Uint8Array<ArrayBuffer>): Face => ModuleFace.open(new FontData(bytes))!

export const codePointsOf = (text: string): number[] => Array.from(text, character => character.codePointAt(0)!)

interface Line {
  width: number
  height: number
  fontSize: number
  /** Distance of the baseline from the top, in pixels. */
  baseline: number
  /** Distance of the first letter from the left edge, in pixels. The default is 0. */
  left?: number
}

/** Returns how much of each pixel the letters cover, from 0 to 255. */
export function drawLetters(
  face: Face,
  text: string,
  { width, height, fontSize, baseline, left = 0 }: Line,
): Uint8Array {
  const scale = fontSize / face.unitsPerEm
  const picture = new Uint8Array(width * height)
  let pen = left
  for (const { glyph, advance } of face.shape(codePointsOf(text), {})) {
    const raster = rasterizeOutline(face.outline(glyph), { xx: scale, xy: 0, yx: 0, yy: scale })!
    for (let y = 0; y < raster.height; y++) {
      for (let x = 0; x < raster.width; x++) {
        const column = Math.round(pen) + raster.left + x
        const row = baseline - raster.top + y
        if (column < 0 || column >= width || row < 0 || row >= height) continue
        const pixel = row * width + column
        picture[pixel] = Math.max(picture[pixel]!, raster.coverage[y * raster.width + x]!)
      }
    }
    pen += advance * scale
  }
  return picture
}
