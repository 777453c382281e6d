/** Standard codes of paper sizes, with width and height in mm. */
const sizes: readonly (readonly [code: number, width: number, height: number])[] = [
  [1, 215.9, 279.4],
  [2, 215.9, 279.4],
  [3, 279.4, 431.8],
  [4, 431.8, 279.4],
  [5, 215.9, 355.6],
  [6, 139.7, 215.9],
  [7, 184.15, 266.7],
  [8, 297, 420],
  [9, 210, 297],
  [10, 210, 297],
  [11, 148, 210],
  [12, 250, 353],
  [13, 176, 250],
  [14, 215.9, 330.2],
  [15, 215, 275],
  [16, 254, 355.6],
  [17, 279.4, 431.8],
  [18, 215.9, 279.4],
  [19, 98.425, 225.425],
  [20, 104.775, 241.3],
  [21, 114.3, 263.525],
  [22, 120.65, 279.4],
  [23, 127, 292.1],
  [24, 431.8, 558.8],
  [25, 558.8, 863.6],
  [26, 863.6, 1117.6],
  [27, 110, 220],
  [28, 162, 229],
  [29, 324, 458],
  [30, 229, 324],
  [31, 114, 162],
  [32, 114, 229],
  [33, 250, 353],
  [34, 176, 250],
  [35, 176, 125],
  [36, 110, 230],
  [37, 98.425, 190.5],
  [38, 92.075, 165.1],
  [39, 377.825, 279.4],
  [40, 215.9, 304.8],
  [41, 215.9, 330.2],
  [42, 250, 353],
  [43, 200, 148],
  [44, 228.6, 279.4],
  [45, 254, 279.4],
  [46, 381, 279.4],
  [47, 220, 220],
  [50, 235.585, 304.8],
  [51, 235.585, 381],
  [52, 296.926, 457.2],
  [53, 236, 322],
  [54, 210.185, 279.4],
  [55, 210, 297],
  [56, 235.585, 304.8],
  [57, 227, 356],
  [58, 305, 487],
  [59, 215.9, 322.326],
  [60, 210, 330],
  [61, 148, 210],
  [62, 182, 257],
  [63, 322, 445],
  [64, 174, 235],
  [65, 201, 276],
  [66, 420, 594],
  [67, 297, 420],
  [68, 322, 445],
]

interface PaperSize {
  readonly width: number
  readonly height: number
}

const byCode = new Map(sizes.map(([code, width, height]): [number, PaperSize] => [code, { width, height }]))
/** Largest accepted difference in mm. Sizes can be rounded to whole points by screens and printer drivers. */
const tolerance = 0.5

export const PaperSizeTable = {
  /** Returns the paper size for a code, or undefined if the code is unknown. */
  getSize(code: number): PaperSize | undefined {
    return byCode.get(code)
  },

  /** Returns the first code with this paper size in mm, or undefined if there is none. */
  findCode(width: number, height: number): number | undefined {
    const found = sizes.find(
      ([, ownWidth, ownHeight]) => Math.abs(ownWidth - width) < tolerance && Math.abs(ownHeight - height) < tolerance,
    )
    return found?.[0]
  },
}
