import { installTestFonts } from '../../../../../test/fonts'
import { platform } from '../../../common/base/platform'
import { setMetricsMode } from '../../../common/libfont/face-metrics'
import type { Workbook } from '../../model/workbook'
import { LoneSheetOwner } from '../lone-sheet-owner'
import type { SheetGridView } from './sheet-grid-view'

interface Screen {
  /** Width in device pixels. */
  readonly width?: number
  /** Height in device pixels. */
  readonly height?: number
  readonly pixelRatio?: number
  readonly zoom?: number
}

/** Creates a view of the first sheet that follows changes to the workbook. */
export function testView(
  workbook: Workbook,
  { width = 600, height = 500, pixelRatio = 1, zoom = 1 }: Screen = {},
): SheetGridView {
  installTestFonts()
  setMetricsMode('plain')
  platform.screen = { pixelRatio, isTouch: false }
  const canvas = () => platform.createCanvas(width, height)
  const canvases = { cells: canvas(), overlay: canvas(), markers: canvas(), highlight: canvas() }
  const owner = new LoneSheetOwner(workbook, canvases)
  owner.setZoom(zoom)
  return owner.openSheet(workbook.sheets[0]!)
}

/** Returns a function that gives the colour of a pixel, 0xRRGGBB, in the current picture of the grid. */
export function pixelsOf({ cellCanvas }: SheetGridView): (x: number, y: number) => number {
  const { width, height } = cellCanvas
  const { data } = cellCanvas.canvas!.getContext('2d')!.getImageData(0, 0, width, height)
  return (x, y) => {
    const index = 4 * (Math.floor(y) * width + Math.floor(x))
    return (data[index]! << 16) | (data[index + 1]! << 8) | data[index + 2]!
  }
}
