import { PresetPattern } from '../base/constants/drawing-codes'
import { lazy } from '../base/lazy'

/** Width and height of a hatch tile in pixels. Tiles are repeated, so opposite edges match. */
export const HatchSide = 8

/**
 * Hatch tiles with two hexadecimal digits for each row, from top to bottom. A set bit is a foreground pixel, and the
 * highest bit is on the left.
 */
const drawn = {
  cross: 'ff80808080808080',
  dashDnDiag: '0000884422110000',
  dashHorz: 'f00000000f000000',
  dashUpDiag: '0000112244880000',
  dashVert: '8080808008080808',
  diagBrick: '0102040818244281',
  diagCross: '8041221408142241',
  divot: '0010081000018001',
  dkDnDiag: 'cc663399cc663399',
  dkHorz: 'ffff0000ffff0000',
  dkUpDiag: '3366cc993366cc99',
  dkVert: 'cccccccccccccccc',
  dnDiag: '8040201008040201',
  dotDmnd: '8000220008002200',
  dotGrid: 'aa00800080008000',
  horz: 'ff00000000000000',
  horzBrick: 'ff808080ff080808',
  lgCheck: 'f0f0f0f00f0f0f0f',
  lgConfetti: 'c0cc0c3033031818',
  lgGrid: 'ff80808080808080',
  ltDnDiag: '8844221188442211',
  ltHorz: 'ff000000ff000000',
  ltUpDiag: '1122448811224488',
  ltVert: '8888888888888888',
  narHorz: 'ff00ff00ff00ff00',
  narVert: 'aaaaaaaaaaaaaaaa',
  openDmnd: '8041221408142241',
  plaid: 'aa55aa55f0f0f0f0',
  shingle: '0182442810080402',
  smCheck: 'cccc3333cccc3333',
  smConfetti: '8008400210012004',
  smGrid: 'ff888888ff888888',
  solidDmnd: '081c3e7f3e1c0800',
  sphere: '60b0f060060b0f06',
  trellis: 'ff66ff99ff66ff99',
  upDiag: '0102040810204080',
  vert: '8080808080808080',
  wave: '001824c3001824c3',
  wdDnDiag: 'c1e070381c0e0783',
  wdUpDiag: '83070e1c3870e0c1',
  weave: '8854224588152251',
  zigZag: '8142241881422418',
} as const

/** Percentage of foreground pixels. */
const percentages = {
  pct5: 5,
  pct10: 10,
  pct20: 20,
  pct25: 25,
  pct30: 30,
  pct40: 40,
  pct50: 50,
  pct60: 60,
  pct70: 70,
  pct75: 75,
  pct80: 80,
  pct90: 90,
} as const

/**
 * Returns the position, from 0 to 63, at which a pixel becomes foreground while a hatch gets darker. Consecutive pixels
 * are as far apart as possible: each bit of the two coordinates halves the distance.
 */
function turnOf(x: number, y: number): number {
  let turn = 0
  for (let bit = 0; bit < 3; bit++) {
    const xBit = (x >> bit) & 1
    const yBit = (y >> bit) & 1
    turn = turn * 4 + (xBit ^ yBit) * 2 + yBit
  }
  return turn
}

function evenTile(percentage: number): Uint8Array {
  const count = Math.round((HatchSide * HatchSide * percentage) / 100)
  return Uint8Array.from({ length: HatchSide * HatchSide }, (_, i) =>
    turnOf(i % HatchSide, Math.floor(i / HatchSide)) < count ? 0 : 1,
  )
}

function drawnTile(rows: string): Uint8Array {
  return Uint8Array.from({ length: HatchSide * HatchSide }, (_, i) => {
    const row = Math.floor(i / HatchSide)
    const bits = Number.parseInt(rows.slice(row * 2, row * 2 + 2), 16)
    return (bits >> (HatchSide - 1 - (i % HatchSide))) & 1 ? 0 : 1
  })
}

/** 64 pixels of each hatch, row by row, in the order of `PresetPattern`. 0 is the foreground, 1 the background. */
export const hatchPatterns = lazy((): readonly Uint8Array[] =>
  Object.keys(PresetPattern).map(key => {
    const name = key as keyof typeof PresetPattern
    return name in percentages
      ? evenTile(percentages[name as keyof typeof percentages])
      : drawnTile(drawn[name as keyof typeof drawn])
  }),
)
