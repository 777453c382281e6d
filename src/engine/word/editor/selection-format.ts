import type { ColorContext } from '../../common/drawing/format/colors'
import type { RGBA } from '../../common/drawing/format/rgba'
import { registerCommands, type CommandMethods } from '../../common/editor/command-table'
import { getCurrentParagraph } from '../blocks/container-cursor'
import {
  getSelectedLooks,
  getSelectionParagraphProps,
  getSelectionTextProps,
  getTableAtCursor,
} from '../blocks/property-queries'
import type { Document } from '../document/document'
import { isDrawingSelected } from '../document/document-pointer'
import { getSelectedParagraphs } from '../document/document-selection'
import { getContentsFormat, type ContentsFormat } from '../document/fields/contents-tables'
import { getSelectedFields } from '../document/fields/update-fields'
import { findListPreset } from '../document/list-presets'
import { getCurrentStyleName } from '../document/paragraph-style-commands'
import { currentText } from '../document/position-types'
import { hasSelection } from '../document/selected-texts'
import { getInterfaceProps, type HeaderFooterProps } from '../sections/header-footer-controller'
import { borderWidth } from '../tables/cell-edges'
import { getCellLines, type CellLine } from '../tables/cell-lines'
import { canMergeCells, canSplitCells } from '../tables/merge-and-split'
import { meantCells } from '../tables/selected-cells'
import { Table } from '../tables/table'
import { getCellProps, getRowProps, getTableProps } from '../tables/table-formatting'
import type { CTableLook } from '../tables/table-look'
import { DocPosType } from '../text/block-element'
import { borderColor, docColor, letterColor, shadingColor } from '../text/drawing/text-colors'
import { FieldKind } from '../text/fields/instruction-rows'
import { updateInterfaceState as collectLinks, type HyperlinkProps } from '../text/paragraph/interface-items'
import { CParagraphProps, type Jc } from '../text/props/paragraph-props'
import { CRunProps, HighlightNone } from '../text/props/run-props'
import type { CBorder } from '../text/props/shading-border-measure'
import type { CTableProps } from '../text/props/table-props'
import { compileStyleProps } from '../text/styles/compile-style-props'
import { StyleType } from '../text/styles/style-props'
import { floatingAlignments } from './table-commands'
import type { ColorValue } from './text-commands'
import { WordEditor } from './word-editor'

/** What stands at the cursor, or what the selected text has in common; what differs there is unset. */
export interface SelectionFormat {
  readonly hasSelection: boolean
  /** Drawings are selected as such, without a cursor in the text of one. */
  readonly isOfDrawings: boolean
  /** Only there notes can be referred to, and sections end. */
  readonly isInMainText: boolean
  readonly text: Readonly<CRunProps>
  /** In mm; undefined where it differs. */
  readonly letterSpacing: number | undefined
  /** Null is the automatic colour. */
  readonly color: ColorValue
  /** Null is none. */
  readonly highlight: ColorValue
  readonly paragraph: Readonly<CParagraphProps>
  /** Behind the paragraph; null is none. */
  readonly background: ColorValue
  /** The name of the paragraph's style. */
  readonly styleName: string | undefined
  /** As `zyl_setList` takes it; empty outside of lists, undefined for a list that is none of the presets. */
  readonly list: string | undefined
  readonly table: TableFormat | undefined
  readonly link: HyperlinkProps | undefined
  /** The table of contents around the cursor. */
  readonly contents: ContentsFormat | undefined
  /** Undefined outside of headers and footers. */
  readonly header: HeaderFooterProps | undefined
  /** A field is selected, or stands around the cursor, that can be updated. */
  readonly hasField: boolean
}

/** The innermost table around the cursor. */
export interface TableFormat {
  readonly styleName: string | undefined
  readonly look: Readonly<CTableLook>
  readonly props: Readonly<CTableProps>
  readonly canMerge: boolean
  readonly canSplit: boolean
  /** At least the first row stands again on top of each page. */
  readonly repeatsHeading: boolean
  /** Of the first selected cell. */
  readonly background: ColorValue
  readonly hasTextAround: boolean
  /** Undefined for a table that stands at a place of its own. */
  readonly alignment: Jc | undefined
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

/** How lines of the selected cells look. */
export interface TableLinesFormat {
  /** Of each kind that the selected cells have, whether all of them are drawn; undefined when only some are. */
  readonly drawn: ReadonlyMap<CellLine, boolean | undefined>
  /** Of the first line that is drawn. */
  readonly first: { readonly color: ColorValue; readonly width: number } | undefined
}

/** Null is the automatic colour, or none. */
function colorValueOf(color: Readonly<RGBA> | undefined): ColorValue {
  return color ? [color.R, color.G, color.B] : null
}

function alignmentOf(table: Table): Jc | undefined {
  if (table.isInline) return getTableProps(table).Jc
  const { Align: isAligned, Value: place } = table.positionH
  return isAligned ? floatingAlignments.find(([, at]) => at === place)?.[0] : undefined
}

function tableFormat(table: Table, { styles, theme }: Document): TableFormat {
  const [cell] = meantCells(table)
  return {
    styleName: styles.get(table.styleId)?.props.Name,
    look: table.look,
    props: getTableProps(table),
    canMerge: canMergeCells(table),
    canSplit: canSplitCells(table),
    repeatsHeading: table.rows[0] !== undefined && getRowProps(table.rows[0]).TableHeader === true,
    background: cell ? colorValueOf(shadingColor(getCellProps(cell).Shd, { theme })) : null,
    hasTextAround: !table.isInline,
    alignment: alignmentOf(table),
  }
}

const formatQueries = {
  /** Screens ask for it when they show it, not with every letter. */
  zyl_getSelectionFormat(editor: WordEditor): SelectionFormat {
    const { document } = editor
    const context: ColorContext = { theme: document.theme }
    const text = currentText(document)
    const table = getTableAtCursor(text)
    const paragraph = getCurrentParagraph(text)
    let link: HyperlinkProps | undefined
    if (paragraph) collectLinks(paragraph, { onHyperlink: found => (link = found) })
    const ofText = getSelectionTextProps(text) ?? new CRunProps()
    const letterSpacings = new Set(Array.from(getSelectedLooks(text), ({ Spacing: spacing = 0 }) => spacing))
    const [letterSpacing] = letterSpacings
    const common = getSelectionParagraphProps(text) ?? new CParagraphProps()
    // What a single paragraph leaves open has its usual value; what several leave open may differ.
    const isOne = getSelectedParagraphs(document).length === 1
    const ofParagraph = isOne ? new CParagraphProps().setDefaults().merge(common) : common
    const { Highlight: highlight } = ofText
    return {
      hasSelection: hasSelection(document),
      isOfDrawings: isDrawingSelected(document),
      isInMainText: document.cursor.type === DocPosType.Content,
      text: ofText,
      letterSpacing: letterSpacings.size === 1 ? letterSpacing : undefined,
      color: colorValueOf(letterColor(ofText, context)),
      highlight: highlight && highlight !== HighlightNone ? colorValueOf(docColor(highlight)) : null,
      paragraph: ofParagraph,
      background: colorValueOf(shadingColor(ofParagraph.Shd, context)),
      styleName: getCurrentStyleName(document),
      list: findListPreset(document),
      table: table instanceof Table ? tableFormat(table, document) : undefined,
      link,
      contents: getContentsFormat(document),
      header: getInterfaceProps(document.headersFooters),
      hasField: getSelectedFields(document).some(({ instruction }) => instruction.kind !== FieldKind.Hyperlink),
    }
  },

  /** Undefined outside of tables. */
  zyl_getTableLines(editor: WordEditor): TableLinesFormat | undefined {
    const { document } = editor
    const table = getTableAtCursor(currentText(document))
    if (!(table instanceof Table)) return undefined
    const lines = getCellLines(table)
    const first = [...lines.values()].flat().find(({ hasLine }) => hasLine)
    const isDrawn = (borders: readonly Readonly<CBorder>[]): boolean | undefined => {
      const isAny = borders.some(({ hasLine }) => hasLine)
      return isAny === borders.every(({ hasLine }) => hasLine) ? isAny : undefined
    }
    return {
      drawn: new Map(Array.from(lines, ([line, borders]) => [line, isDrawn(borders)])),
      first: first && {
        color: colorValueOf(borderColor(first, { theme: document.theme })),
        width: borderWidth(first),
      },
    }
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
