import { installTestFonts } from '../../../../../test/fonts'
import { platform } from '../../../common/base/platform'
import { setMetricsMode } from '../../../common/libfont/face-metrics'
import type { Workbook } from '../../model/workbook'
import { LoneSheetOwner } from '../lone-sheet-owner'
import { SheetGridView } from './sheet-grid-view'
import { initMetrics } from './sheet-metrics'
import { cellsChanged } from './automatic-row-heights'
import { linesChanged, viewSettingChanged } from './sheet-updates'

interface Screen {
  /** In device pixels. */
  readonly width?: number
  readonly height?: number
  readonly pixelRatio?: number
  readonly zoom?: number
}

/** The picture of the first sheet, which follows what happens in the workbook. */
export function testView(
  workbook: Workbook,
  { width = 600, height = 500, pixelRatio = 1, zoom = 1 }: Screen = {},
): SheetGridView {
  installTestFonts()
  setMetricsMode('plain')
  platform.screen = { pixelRatio, isTouch: false }
  const owner = new LoneSheetOwner(workbook, platform.createCanvas(width, height), platform.createCanvas(width, height))
  for (const context of [owner.cellContext, owner.overlayContext]) context?.setZoom(zoom)
  const view = new SheetGridView(workbook.sheets[0]!, owner)
  initMetrics(view)
  const { eventBus } = workbook
  eventBus.handle('cleanCellCache', (_sheet, ranges) => cellsChanged(view, ranges))
  eventBus.handle('linesChanged', (_sheet, first) => linesChanged(view, first))
  eventBus.handle('changeSheetViewSettings', (_sheet, kind) => viewSettingChanged(view, kind))
  return view
}

/** Answers the colours of pixels of the grid as it is now, 0xRRGGBB. */
export function pixelsOf({ cellCanvas }: SheetGridView): (x: number, y: number) => number {
  const { width, height } = cellCanvas
  const { data } = cellCanvas.canvas!.getContext('2d')!.getImageData(0, 0, width, height)
  return (x, y) => {
    const index = 4 * (Math.floor(y) * width + Math.floor(x))
    return (data[index]! << 16) | (data[index + 1]! << 8) | data[index + 2]!
  }
}
