import { millimetresPerPoint } from '../../../common/base/constants/units'
import { lazy } from '../../../common/base/lazy'
import type { Fields } from '../../../common/base/records/records'
import { CParagraphIndent } from '../props/indent-spacing'
import { bodyTextLevel, levelIndexes } from '../props/levels'
import { CParagraphProps } from '../props/paragraph-props'
import { CRunProps, VertAlign } from '../props/run-props'
import { BorderValue, CBorder, millimetres } from '../props/shading-border-measure'
import { CCellMargins, CTableBorders, CTableProps } from '../props/table-props'
import { CTabStop, TabKind } from '../props/tab-stops'
import { themeColorFill, WordThemeColor } from '../props/theme-color-fill'
import { linkStyles, styleDefaultFields } from './style-changes'
import type { CStyleCollection } from './style-collection'
import { CWordStyleProps, StyleType } from './style-props'
import { WordStyle } from './word-style'

type StyleFields = Partial<Fields<typeof CWordStyleProps.rows>>

const { Paragraph, Character, Table } = StyleType

/** Returns run properties with a font size in points, for all scripts. */
function text(size: number, isBold = false, isItalic = false): CRunProps {
  const [Bold, Italic] = [isBold || undefined, isItalic || undefined]
  return new CRunProps({ FontSize: size, FontSizeCS: size, Bold, BoldCS: Bold, Italic, ItalicCS: Italic })
}

function headings(): readonly StyleFields[] {
  return levelIndexes.flatMap(level => {
    const Name = `heading ${level + 1}`
    const Link = `Heading ${level + 1} Char`
    const TextPr = text([20, 16, 14, 13, 12][level] ?? 11, level < 4, level >= 4)
    const ParaPr = new CParagraphProps({ KeepNext: true, KeepLines: true, ExtraParaValue: level })
    return [
      { Name: Link, Type: Character, BasedOn: 'Default Paragraph Font', Link: Name, UiPriority: 9, TextPr },
      { Name, BasedOn: 'Normal', Next: 'Normal', Link, UiPriority: 9, QFormat: true, TextPr, ParaPr },
    ]
  })
}

function contents(): readonly StyleFields[] {
  return levelIndexes.map(level => ({
    Name: `toc ${level + 1}`,
    BasedOn: 'Normal',
    Next: 'Normal',
    UiPriority: 39,
    ParaPr: new CParagraphProps({ Ind: new CParagraphIndent({ Left: 5 * level }) }),
  }))
}

/** Built-in styles. They refer to each other by name instead of by id. */
const rows = lazy((): readonly CWordStyleProps[] => {
  const headerTabs = new CParagraphProps({
    Tabs: [new CTabStop({ Pos: 82.5, Value: TabKind.Center }), new CTabStop({ Pos: 165, Value: TabKind.Right })],
  })
  const superscript = new CRunProps({ VertAlign: VertAlign.SuperScript })
  const link = new CRunProps({ Underline: true, Unifill: themeColorFill(WordThemeColor.hyperlink) })
  const listItem = new CParagraphProps({ ContextualSpacing: true, Ind: new CParagraphIndent({ Left: 12.7 }) })
  const noHeading = new CParagraphProps({ ExtraParaValue: bodyTextLevel })
  const line = new CBorder({ Value: BorderValue.Single, Size: 0.5 * millimetresPerPoint, Space: 0 })
  const grid = new CTableProps({
    TableBorders: new CTableBorders({ Top: line, Left: line, Bottom: line, Right: line, InsideH: line, InsideV: line }),
  })
  /**
   * Margin that keeps text away from the lines beside it. The style sets it, because files may contain no defaults for
   * tables.
   */
  const sideMargin = millimetres(5.4 * millimetresPerPoint)
  const tableMargins = new CTableProps({ TableCellMar: new CCellMargins({ Left: sideMargin, Right: sideMargin }) })
  const hiddenBase = { UiPriority: 99, SemiHidden: true, UnhideWhenUsed: true }
  const note = { BasedOn: 'Normal', UiPriority: 99, TextPr: text(10) }
  const ofText = { Type: Character, BasedOn: 'Default Paragraph Font', UiPriority: 99 }

  return [
    { Name: 'Normal', QFormat: true, UiPriority: 0 },
    { Name: 'Default Paragraph Font', Type: Character, ...hiddenBase },
    { Name: 'Normal Table', Type: Table, TablePr: tableMargins, ...hiddenBase },
    ...headings(),
    { Name: 'List Paragraph', BasedOn: 'Normal', UiPriority: 34, QFormat: true, ParaPr: listItem },
    { Name: 'caption', BasedOn: 'Normal', Next: 'Normal', UiPriority: 35, QFormat: true, TextPr: text(9, true) },
    { Name: 'header', BasedOn: 'Normal', UiPriority: 99, ParaPr: headerTabs },
    { Name: 'footer', BasedOn: 'Normal', UiPriority: 99, ParaPr: headerTabs },
    { Name: 'footnote text', ...note },
    { Name: 'endnote text', ...note },
    { Name: 'footnote reference', ...ofText, TextPr: superscript },
    { Name: 'endnote reference', ...ofText, TextPr: superscript },
    { Name: 'Hyperlink', ...ofText, TextPr: link },
    ...contents(),
    { Name: 'TOC Heading', BasedOn: 'heading 1', Next: 'Normal', UiPriority: 39, QFormat: true, ParaPr: noHeading },
    { Name: 'table of figures', BasedOn: 'Normal', Next: 'Normal', UiPriority: 99 },
    { Name: 'Table Grid', Type: Table, BasedOn: 'Normal Table', UiPriority: 39, TablePr: grid },
  ].map((fields: StyleFields) => new CWordStyleProps({ Type: Paragraph, ...fields }))
})

const rowsByName = lazy(() => new Map(rows().map(row => [row.Name?.toLowerCase(), row])))

/** Whether there is a built-in style with that name. Upper and lower case don't matter. */
export function isDefaultStyleName(name: string): boolean {
  return rowsByName().has(name.toLowerCase())
}

/** Default styles of a document, and the built-in styles that a new document uses for them. */
const defaults = [
  ['Paragraph', 'Normal'],
  ['Character', 'Default Paragraph Font'],
  ['Table', 'Normal Table'],
  ['ListParagraph', 'List Paragraph'],
  ['Hyperlink', 'Hyperlink'],
  ['FootnoteReference', 'footnote reference'],
  ['EndnoteReference', 'endnote reference'],
  ['ContentsHeading', 'TOC Heading'],
] as const

/** Adds the missing built-in styles, and uses them as defaults where the document has none. */
export function addDefaultStyles(styles: CStyleCollection): void {
  for (const { Name: name = '' } of rows()) addDefaultStyle(styles, name)
  for (const [field, name] of defaults) {
    if (!styles.get(styles.props[field])) styleDefaultFields[field].set(styles, styles.findIdByName(name))
  }
}

/** Returns the built-in style with that name. If the document lacks it, it is added with its linked style. */
export function addDefaultStyle(styles: CStyleCollection, name: string): WordStyle {
  const present = styles.get(styles.findIdByName(name))
  if (present) return present
  const row = rowsByName().get(name.toLowerCase())
  if (!row) throw new Error(`There is no built-in style named ${name}`)

  const props = row.copy()
  props.BasedOn = idOf(styles, row.BasedOn)
  props.Next = idOf(styles, row.Next)
  props.Link = undefined
  const style = new WordStyle(props)
  styles.add(style)
  if (row.Link !== undefined) linkStyles(style, addDefaultStyle(styles, row.Link))
  return style
}

/**
 * Returns the id of the built-in style with that name. Default styles can have different names in the document, so they
 * are searched first.
 */
function idOf(styles: CStyleCollection, name: string | undefined): string | undefined {
  if (name === undefined) return undefined
  const field = defaults.find(([, defaultName]) => defaultName === name)?.[0]
  return styles.get(field && styles.props[field])?.id ?? styles.findIdByName(name)
}
