import { registerCommands, type CommandMethods } from '../../common/editor/command-table'
import { applyingToAll } from '../blocks/container-selection'
import { getTextFormat, type TextFormat } from '../blocks/text-format'
import { colorValueOf, type ColorValue } from '../blocks/text-properties'
import { isDrawingSelected } from '../document/document-pointer'
import { getContentsFormat, type ContentsFormat } from '../document/fields/contents-tables'
import { getSelectedFields } from '../document/fields/update-fields'
import { findListPreset } from '../document/list-presets'
import { getCurrentStyleName } from '../document/paragraph-style-commands'
import { currentText } from '../document/position-types'
import { hasSelection } from '../document/selected-texts'
import { getInterfaceProps, type HeaderFooterProps } from '../sections/header-footer-controller'
import { getTableFormat, getTableLines, type TableFormat, type TableLinesFormat } from '../tables/table-format'
import { DocPosType } from '../text/block-element'
import { letterColor } from '../text/drawing/text-colors'
import { FieldKind } from '../text/fields/instruction-rows'
import { compileStyleProps } from '../text/styles/compile-style-props'
import { StyleType } from '../text/styles/style-props'
import { WordEditor } from './word-editor'

/** Formatting of the selection, for display on the screens. */
export interface SelectionFormat extends TextFormat {
  readonly hasSelection: boolean
  /** Whether drawings are selected, without a cursor in the text of one. */
  readonly isOfDrawings: boolean
  /**
   * Whether a chart or one of its parts is selected, and not the text in it. The text of a chart only has character
   * formatting.
   */
  readonly isOfChart: boolean
  /** Whether the cursor is in the body text. Notes and section breaks can be inserted only there. */
  readonly isInMainText: boolean
  /** Name of the paragraph style. */
  readonly styleName: string | undefined
  /** Preset for `zyl_setList`. It is "" outside lists, and undefined if no preset matches or several lists differ. */
  readonly list: string | undefined
  readonly table: TableFormat | undefined
  /** Format of the table of contents around the cursor. */
  readonly contents: ContentsFormat | undefined
  /** Properties of the current header or footer. Undefined outside headers and footers. */
  readonly header: HeaderFooterProps | undefined
  /** Whether a field that can be updated is selected or around the cursor. */
  readonly hasField: boolean
}

/** Paragraph style, for display in a list of styles. */
export interface ListedStyle {
  readonly name: string
  readonly fontName: string | undefined
  /** Font size, in points. */
  readonly fontSize: number | undefined
  readonly isBold: boolean
  readonly isItalic: boolean
  readonly color: ColorValue
}

const formatQueries = {
  /** Returns the format of the selection. Screens call this when they are shown, not after every typed character. */
  zyl_getSelectionFormat(editor: WordEditor): SelectionFormat {
    const { document } = editor
    const text = currentText(document)
    const isOfDrawings = isDrawingSelected(document)
    const ofChart = isOfDrawings ? document.drawings?.getChartText() : undefined
    const context = { theme: document.theme }
    return {
      ...(ofChart ? applyingToAll(ofChart, sample => getTextFormat(sample, context)) : getTextFormat(text, context)),
      hasSelection: hasSelection(document),
      isOfDrawings,
      isOfChart: ofChart !== undefined,
      isInMainText: document.cursor.type === DocPosType.Content,
      styleName: getCurrentStyleName(document),
      list: findListPreset(document),
      table: getTableFormat(text, document.styles),
      contents: getContentsFormat(document),
      header: getInterfaceProps(document.headersFooters),
      hasField: getSelectedFields(document).some(({ instruction }) => instruction.kind !== FieldKind.Hyperlink),
    }
  },

  /** Returns the lines of the table at the cursor. Undefined outside tables. */
  zyl_getTableLines(editor: WordEditor): TableLinesFormat | undefined {
    return getTableLines(currentText(editor.document))
  },

  /**
   * Returns the paragraph styles, sorted by priority and then by name. The short list has only those that documents
   * usually need.
   */
  zyl_getParagraphStyles(editor: WordEditor, isShortList: boolean): readonly ListedStyle[] {
    const { document } = editor
    const { styles, theme } = document
    const offered = styles.items.filter(
      ({ props: { Type: type, Hidden: isHidden, SemiHidden: isHalfHidden, QFormat: isUsual } }) =>
        type === StyleType.Paragraph && !isHidden && !isHalfHidden && (isUsual || !isShortList),
    )
    const sorted = offered.toSorted(
      ({ props: one }, { props: other }) =>
        (one.UiPriority ?? Infinity) - (other.UiPriority ?? Infinity) ||
        (one.Name ?? '').localeCompare(other.Name ?? ''),
    )
    return sorted.map(({ id, props: { Name: name = '' } }) => {
      const look = compileStyleProps(styles, id, StyleType.Paragraph).TextPr.copy()
      look.resolveThemeFonts(theme.props.fontScheme)
      return {
        name,
        fontName: look.RFonts.Latin?.Name,
        fontSize: look.FontSize,
        isBold: look.Bold ?? false,
        isItalic: look.Italic ?? false,
        color: colorValueOf(letterColor(look, { theme })),
      }
    })
  },
}

registerCommands(WordEditor, 'none', formatQueries)
declare module './word-editor' {
  interface WordEditor extends CommandMethods<typeof formatQueries> {}
}
