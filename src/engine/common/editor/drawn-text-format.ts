import type { SelectionFormat } from '../../word/editor/selection-format'
import { presetOfBullet } from '../../slide/model/list-presets'
import { applyingToAll, isSelectionUse } from '../../word/blocks/container-selection'
import { getSelectedLooks } from '../../word/blocks/property-queries'
import { commonHighlight, getTextFormat, type TextFormat } from '../../word/blocks/text-format'
import { getTableFormat } from '../../word/tables/table-format'
import type { CStyleCollection } from '../../word/text/styles/style-collection'
import { describeBullet } from '../drawing/control/commands/bullet-presets'
import type { GraphicObjectsController } from '../drawing/control/controller'
import { findTextWithTable } from '../drawing/control/commands/table-changes'
import { getChartText, getTargetTexts } from '../drawing/control/text/text-commands'
import { getParagraphPropsOfSelection, getTextPropsOfSelection } from '../drawing/control/text/text-properties'
import { getTextTargetContent } from '../drawing/control/text/text-target'
import type { ColorContext } from '../drawing/format/colors'
import { bodyOfPattern } from '../drawing/shape-text/placeholder-list-style'

/**
 * Returns the format of the text with the cursor, or the common format of all selected drawings, or undefined if there
 * is no text.
 */
function formatOf(drawings: GraphicObjectsController, context: ColorContext): TextFormat | undefined {
  const targets = getTargetTexts(drawings)
  const [first, ...others] = targets
  const edited = getTextTargetContent(drawings)
  // An empty placeholder on a layout shows the format that text in it will have.
  const [selected] = drawings.selectedDrawings
  const text = edited ?? first?.text ?? (selected && bodyOfPattern(selected)?.prompt)
  if (!text) return undefined
  const read = (): TextFormat => getTextFormat(text, context)
  const format = edited ? read() : applyingToAll(text, read)
  if (others.length === 0) return format
  const looks = targets.flatMap(({ text: each }) => applyingToAll(each, () => [...getSelectedLooks(each)]))
  return {
    ...format,
    highlight: commonHighlight(looks, context),
    text: getTextPropsOfSelection(drawings) ?? format.text,
    paragraph: getParagraphPropsOfSelection(drawings) ?? format.paragraph,
  }
}

/**
 * Returns the format of the selected text in drawings for the interface, or undefined if nothing is selected that can
 * hold text.
 */
export function getDrawnTextFormat(
  drawings: GraphicObjectsController,
  context: ColorContext,
  tableStyles: CStyleCollection,
): SelectionFormat | undefined {
  const format = formatOf(drawings, context)
  if (!format) return undefined
  const edited = getTextTargetContent(drawings)
  const tableText = findTextWithTable(drawings)
  return {
    ...format,
    hasSelection: edited ? isSelectionUse(edited) : drawings.selectedDrawings.length > 0,
    isOfDrawings: edited === undefined,
    isOfChart: getChartText(drawings) !== undefined,
    isInMainText: false,
    styleName: undefined,
    list: presetOfBullet(describeBullet(format.paragraph.Bullet)),
    table: tableText && getTableFormat(tableText, tableStyles),
    contents: undefined,
    header: undefined,
    hasField: false,
  }
}
