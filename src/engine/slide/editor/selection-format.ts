import { describeBullet } from '../../common/drawing/control/bullet-presets'
import { getMeantTexts } from '../../common/drawing/control/text-commands'
import { getParagraphPropsOfSelection, getTextPropsOfSelection } from '../../common/drawing/control/text-properties'
import { getTextTargetContent } from '../../common/drawing/control/text-target'
import { bodyOfPattern } from '../../common/drawing/shape-text/placeholder-list-style'
import { registerCommands, type CommandMethods } from '../../common/editor/command-table'
import { applyingToAll, isSelectionUse, meantElements } from '../../word/blocks/container-selection'
import { getTextFormat, type TextFormat } from '../../word/blocks/text-format'
import type { SelectionFormat } from '../../word/editor/selection-format'
import { getTableFormat, getTableLines, type TableLinesFormat } from '../../word/tables/table-format'
import { findTableText } from '../model/commands/slide-tables'
import { presetOfBullet } from '../model/list-presets'
import { PresentationEditor } from './presentation-editor'

/** Of the text with the cursor, or of all selected drawings together. Undefined where nothing can hold text. */
function formatOf(editor: PresentationEditor): TextFormat | undefined {
  const { drawings, presentation } = editor
  const [first, ...others] = drawings ? getMeantTexts(drawings) : []
  const edited = drawings && getTextTargetContent(drawings)
  // An empty placeholder on a layout says how text will look.
  const [selected] = drawings?.selectedDrawings ?? []
  const text = edited ?? first?.text ?? (selected && bodyOfPattern(selected)?.prompt)
  if (!text || !drawings) return undefined
  const context = presentation.currentDrawings?.colorContext ?? {}
  const read = (): TextFormat => getTextFormat(text, context, others.length === 0 && meantElements(text).length === 1)
  const format = edited ? read() : applyingToAll(text, read)
  if (others.length === 0) return format
  return {
    ...format,
    text: getTextPropsOfSelection(drawings) ?? format.text,
    paragraph: getParagraphPropsOfSelection(drawings) ?? format.paragraph,
  }
}

const queries = {
  /** Screens ask for it when they show it, not with every letter. Undefined where nothing on the slide can hold text. */
  zyl_getSelectionFormat(editor: PresentationEditor): SelectionFormat | undefined {
    const format = formatOf(editor)
    const { drawings, presentation } = editor
    if (!format || !drawings) return undefined
    const edited = getTextTargetContent(drawings)
    const tableText = findTableText(presentation)
    return {
      ...format,
      hasSelection: edited ? isSelectionUse(edited) : drawings.selectedDrawings.length > 0,
      isOfDrawings: edited === undefined,
      isInMainText: false,
      styleName: undefined,
      list: presetOfBullet(describeBullet(format.paragraph.Bullet)),
      table: tableText && getTableFormat(tableText, presentation.tableStyles),
      contents: undefined,
      header: undefined,
      hasField: false,
    }
  },

  /** Undefined outside of tables. */
  zyl_getTableLines(editor: PresentationEditor): TableLinesFormat | undefined {
    const text = findTableText(editor.presentation)
    return text && getTableLines(text)
  },
}

registerCommands(PresentationEditor, 'none', queries)
declare module './presentation-editor' {
  interface PresentationEditor extends CommandMethods<typeof queries> {}
}
