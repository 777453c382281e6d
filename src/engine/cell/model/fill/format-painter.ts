import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import type { Range } from '../range/range'
import { fillCells } from './fill-core'
import { checkFillMergedAreas } from './merged-area-check'

/**
 * Copies the formats and merged areas of the source to the target. Returns false if a merged area is only partly in the
 * target.
 */
export function applyFormatPainter(source: Range, target: Range): boolean {
  const size = { isPromote: false, width: 1, height: 1, isVertical: true, count: 1 }
  const fill = checkFillMergedAreas(source.rectangle, source.sheet, target.rectangle, target.sheet, size)
  if (!fill) return false
  const { history } = target.sheet.workbook
  history.runAction(ActionDescription.Unnamed, () => {
    history.setPointSelection(source.rectangle)
    history.setPointSelectionRedo(target.rectangle)
    fillCells({ source, targetSheet: target.sheet, fill, formatsOnly: true, isVertical: true })
  })
  return true
}
