import { registerCommands, type CommandMethods } from '../../common/editor/command-table'
import { getTextFormat, type TextFormat } from '../blocks/text-format'
import { colorValueOf, type ColorValue } from '../blocks/text-properties'
import { isDrawingSelected } from '../document/document-pointer'
import { getSelectedParagraphs } from '../document/document-selection'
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

/** What the screens show of the selection. */
export interface SelectionFormat extends TextFormat {
  readonly hasSelection: boolean
  /** Drawings are selected as such, without a cursor in the text of one. */
  readonly isOfDrawings: boolean
  /** Only there notes can be referred to, and sections end. */
  readonly isInMainText: boolean
  /** The name of the paragraph's style. */
  readonly styleName: string | undefined
  /** As `zyl_setList` takes it; empty outside of lists, undefined for a list that is none of the presets. */
  readonly list: string | undefined
  readonly table: TableFormat | undefined
  /** The table of contents around the cursor. */
  readonly contents: ContentsFormat | undefined
  /** Undefined outside of headers and footers. */
  readonly header: HeaderFooterProps | undefined
  /** A field is selected, or stands around the cursor, that can be updated. */
  readonly hasField: boolean
}

/** A paragraph style as lists show it. Sizes are in points. */
export interface ListedStyle {
  readonly name: string
  readonly fontName: string | undefined
  readonly fontSize: number | undefined
  readonly isBold: boolean
  readonly isItalic: boolean
  readonly color: ColorValue
}

const formatQueries = {
  /** Screens ask for it when they show it, not with every letter. */
  zyl_getSelectionFormat(editor: WordEditor): SelectionFormat {
    const { document } = editor
    const text = currentText(document)
    return {
      ...getTextFormat(text, { theme: document.theme }, getSelectedParagraphs(document).length === 1),
      hasSelection: hasSelection(document),
      isOfDrawings: isDrawingSelected(document),
      isInMainText: document.cursor.type === DocPosType.Content,
      styleName: getCurrentStyleName(document),
      list: findListPreset(document),
      table: getTableFormat(text, document.styles),
      contents: getContentsFormat(document),
      header: getInterfaceProps(document.headersFooters),
      hasField: getSelectedFields(document).some(({ instruction }) => instruction.kind !== FieldKind.Hyperlink),
    }
  },

  /** Undefined outside of tables. */
  zyl_getTableLines(editor: WordEditor): TableLinesFormat | undefined {
    return getTableLines(currentText(editor.document))
  },

  /** By their priority, then by name. The short list has what documents usually need. */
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
