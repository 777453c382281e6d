/**
 * Paints the built-in themes of presentations, one below the other: `node scripts/build-theme-strip.ts`. Each picture
 * shows the theme's background, two letters in its heading font, and its accent colours. The strip is saved next to the
 * pictures of the fonts.
 */
import { writeFileSync } from 'node:fs'
import { crc32, deflateSync } from 'node:zlib'
import { drawLetters, openFont, readPackagedFont } from './packaged-fonts.ts'
import { publicRoot } from './pages.ts'

const { builtInThemes } = await import('../src/engine/slide/model/built-in-themes.ts')

// Size of a theme's picture, in pixels. Lists show it at half this size.
const width = 142
const height = 80
const letters = { width, height, fontSize: 44, baseline: 48, left: 14 }
const dots = { radius: 6, left: 20, distance: 20, top: 64 }

/** Font files that replace the heading fonts of themes. All other fonts are replaced by sans-serif letters. */
const fontFiles: Readonly<Record<string, string>> = {
  Calibri: 'carlito/400Regular',
  Cambria: 'caladea/400Regular',
  Georgia: 'tinos/400Regular',
  'Palatino Linotype': 'tinos/400Regular',
}

/** Indexes of the named colours in a theme's list of colours. */
const slots = { dk1: 0, lt1: 1, dk2: 2, lt2: 3 } as const
const firstAccent = 4

const pixels = new Uint8Array(width * height * builtInThemes.length * 3)

/** Mixes a colour into a pixel of the strip. `coverage` ranges from 0 to 255. */
function paint(x: number, y: number, color: number, coverage = 255): void {
  const at = (y * width + x) * 3
  for (const [channel, shift] of [16, 8, 0].entries()) {
    const channelValue = (color >> shift) & 0xff
    pixels[at + channel] = Math.round((channelValue * coverage + pixels[at + channel]! * (255 - coverage)) / 255)
  }
}

for (const [index, { colors, headingFont, background }] of builtInThemes.entries()) {
  const top = index * height
  const face = openFont(readPackagedFont(fontFiles[headingFont] ?? 'arimo/400Regular'))
  const coverage = drawLetters(face, 'Aa', letters)
  const textColor = colors[background.startsWith('dk') ? slots.lt1 : slots.dk1]!
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      paint(x, top + y, colors[slots[background]]!)
      paint(x, top + y, textColor, coverage[y * width + x])
      const dot = Math.round((x - dots.left) / dots.distance)
      const distance = Math.hypot(x - dots.left - dot * dots.distance, y - dots.top)
      if (dot < 0 || dot > 5) continue
      const covered = Math.max(0, Math.min(dots.radius + 0.5 - distance, 1))
      paint(x, top + y, colors[firstAccent + dot]!, Math.round(covered * 255))
    }
  }
}

function chunk(type: string, data: Uint8Array): Buffer {
  const body = Buffer.concat([Buffer.from(type), data])
  const [length, sum] = [Buffer.alloc(4), Buffer.alloc(4)]
  length.writeUInt32BE(data.length)
  sum.writeUInt32BE(crc32(body))
  return Buffer.concat([length, body, sum])
}

/** Returns the strip as a PNG file with eight bits each for red, green and blue. */
function pngOf(rows: number): Buffer {
  const header = Buffer.alloc(13)
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(rows, 4)
  header.set([8, 2], 8)
  const lines = Array.from({ length: rows }, (_, row) => [
    // The first byte of each row means that no filter is used.
    Buffer.alloc(1),
    pixels.subarray(row * width * 3, (row + 1) * width * 3),
  ])
  const signature = Buffer.from([137, 80, 78, 71, 13, 10, 26, 10])
  const data = deflateSync(Buffer.concat(lines.flat()), { level: 9 })
  return Buffer.concat([signature, chunk('IHDR', header), chunk('IDAT', data), chunk('IEND', Buffer.alloc(0))])
}

const strip = pngOf(height * builtInThemes.length)
for (const edition of ['cn', 'gg'])
  writeFileSync(`${publicRoot}/assets/editor91/v104/fonts/${edition}/themes.png`, strip)
