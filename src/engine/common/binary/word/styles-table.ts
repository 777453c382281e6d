/*
 * Reads and writes the styles of a document with its style defaults. Styles refer to each other by
 * id, and the ids in a file differ from those in the model, so references are translated in both
 * directions. Writing does this on copies, style by style. Reading takes two steps: `readStyles`
 * creates the styles and records which id each one got, and `linkStyles` translates the references
 * once the lists are known too. Only then can cycles of styles be found and broken, since that
 * search needs the ids of the model.
 */
import { type Form, propertyList, recordList } from '../../base/records/forms'
import { record, string } from '../../base/records/records'
import { ReadResult } from '../../base/records/type-length-records'
import {
  CStyleDefaults,
  CTableStylePart,
  CTableStyleParts,
  CWordStyleProps,
} from '../../../word/text/styles/style-props'
import { WordStyle } from '../../../word/text/styles/word-style'
import { copyFields } from '../stored-fields'
import { type IdTranslation, keepIdInFile, paragraphPropsWithIds, runPropsWithIds } from './file-ids'
import { storedParagraphProps } from './paragraph-props'
import type { DocyReadState } from './read-state'
import {
  FormattingProperty,
  StyleDefaultsProperty,
  StyleProperty,
  StylesRecord,
  TableStylePartRecord,
} from './record-numbers'
import { storedRunProps } from './run-props'
import type { DocySaveContext } from './save-context'
import { storedCellProps, storedRowProps, storedTableProps } from './table-props'

/**
 * Shared by the forms for styles, parts of table styles and defaults, so these five groups have
 * the same numbers and forms in all three.
 */
const formatting = {
  TextPr: [FormattingProperty.TextPr, storedRunProps],
  ParaPr: [FormattingProperty.ParaPr, storedParagraphProps],
  TablePr: [FormattingProperty.TablePr, storedTableProps],
  TableRowPr: [FormattingProperty.TableRowPr, storedRowProps],
  TableCellPr: [FormattingProperty.TableCellPr, storedCellProps],
} as const

const stylePart = propertyList(CTableStylePart, formatting)

const styleParts: Form<CTableStyleParts> = recordList(CTableStyleParts, {
  wholeTable: [TableStylePartRecord.wholeTable, stylePart],
  bandedRow: [TableStylePartRecord.bandedRow, stylePart],
  bandedRowEven: [TableStylePartRecord.bandedRowEven, stylePart],
  bandedColumn: [TableStylePartRecord.bandedColumn, stylePart],
  bandedColumnEven: [TableStylePartRecord.bandedColumnEven, stylePart],
  firstRow: [TableStylePartRecord.firstRow, stylePart],
  lastRow: [TableStylePartRecord.lastRow, stylePart],
  firstColumn: [TableStylePartRecord.firstColumn, stylePart],
  lastColumn: [TableStylePartRecord.lastColumn, stylePart],
  topLeftCell: [TableStylePartRecord.topLeftCell, stylePart],
  topRightCell: [TableStylePartRecord.topRightCell, stylePart],
  bottomLeftCell: [TableStylePartRecord.bottomLeftCell, stylePart],
  bottomRightCell: [TableStylePartRecord.bottomRightCell, stylePart],
})

/** A style in files. It refers to other styles by their ids in the file. */
class CStoredStyle extends record({ Id: string, ...CWordStyleProps.rows }) {}

/**
 * The three sources are merged in order, and a later entry replaces an earlier one of the same
 * name. `Parts` therefore has to follow the spread of `StyleProperty`.
 */
const storedStyle = propertyList(CStoredStyle, {
  ...StyleProperty,
  ...formatting,
  Parts: [StyleProperty.Parts, styleParts],
})

const storedDefaults = propertyList(CStyleDefaults, { ...StyleDefaultsProperty, ...formatting })

/**
 * Fields that hold the id of another style. A new field of this sort must be added here, or its id
 * would pass between file and model untranslated.
 */
const styleReferences = ['BasedOn', 'Next', 'Link'] as const
const defaultReferences = [
  'Paragraph',
  'Character',
  'Table',
  'ListParagraph',
  'Hyperlink',
  'FootnoteReference',
  'EndnoteReference',
  'ContentsHeading',
] as const

/** Translates the ids of styles in the fields `names`. A reference to a missing style is removed. */
function translateReferences<Name extends string, Record extends { [Field in Name]: string | undefined }>(
  props: Record,
  names: readonly Name[],
  ids: Pick<IdTranslation, 'style'>,
): void {
  // Changes `props` itself, so callers must pass a copy and not a shared object. An unset field is
  // left alone, while an id without a translation becomes undefined.
  for (const name of names) {
    const id: string | undefined = props[name]
    if (id !== undefined) Object.assign(props, { [name]: ids.style(id) })
  }
}

export function writeStyles(context: DocySaveContext): void {
  const { writer, document, collector, styleIds } = context
  // A style that is only mentioned here is not added to copied text.
  const ids = {
    style: (id: string) => (!collector || collector.styles.has(id) ? styleIds.get(id) : undefined),
    list: (id: string) => context.list(id),
  }
  // Translation works on a copy, so the document keeps its own ids.
  const defaults = document.styles.props.copy()
  translateReferences(defaults, defaultReferences, ids)
  writer.writeValue(StylesRecord.Defaults, storedDefaults, defaults)
  for (const { id, props } of document.styles.items) {
    // Copied text carries only the styles that the collector has gathered, while a whole document
    // carries all of them.
    if (collector && !collector.styles.has(id)) continue
    const stored = copyFields(CStoredStyle, props)
    stored.Id = ids.style(id)
    // If a copied style is based on one that was not gathered, `ids.style` gives undefined and the
    // copy is written without a base.
    translateReferences(stored, styleReferences, ids)
    stored.TextPr = runPropsWithIds(props.TextPr, ids)
    stored.ParaPr = paragraphPropsWithIds(props.ParaPr, ids)
    writer.writeValue(StylesRecord.Style, storedStyle, stored)
  }
}

/**
 * Replaces the styles of the document with those of the file. Their references keep the ids of the file until
 * `linkStyles` is called.
 */
export function readStyles(state: DocyReadState): void {
  const { stream, reader, document, styleIds, isPaste } = state
  const { styles } = document
  styles.takeOut(0, styles.items.length)
  // The defaults are reset as well, so a file without a record for them doesn't inherit those of
  // the earlier document.
  styles.props = new CStyleDefaults().share()
  const styleList: WordStyle[] = []
  reader.readRecords(stream.bytesLeft, (type, length) => {
    if (type === StylesRecord.Defaults) {
      const defaults = storedDefaults.read(stream, length)
      // Some programs write an empty frame, which would put all paragraphs into a frame.
      const ofParagraphs = defaults.ParaPr.copy()
      ofParagraphs.FramePr = undefined
      defaults.ParaPr = ofParagraphs
      styles.props = defaults.share()
    }
    if (type === StylesRecord.Style) {
      const stored = storedStyle.read(stream, length)
      // The id from the file is not among the fields copied here. The style is known by its own
      // `id`, and `styleIds` connects the two.
      const style = new WordStyle(copyFields(CWordStyleProps, stored))
      if (stored.Id !== undefined) {
        // The id is kept with the style only when a whole file is read, not when text is pasted.
        // If an id occurs twice, only the first style keeps it.
        if (!isPaste && !styleIds.has(stored.Id)) keepIdInFile(style, stored.Id)
        styleIds.set(stored.Id, style.id)
      }
      styleList.push(style)
    }
    return ReadResult.ReadOk
  })
  // The styles are put in together, in the order of the file, after all records are read.
  styles.putIn(0, styleList)
  styles.onChange()
}

/** Translates the references of styles to other styles and to lists. Must be called when the lists are read too. */
export function linkStyles(state: DocyReadState): void {
  const { styles } = state.document
  // The properties are shared, so both the defaults and each style are changed through a copy. A
  // second call would take the translated ids for ids of the file.
  const defaults = styles.props.copy()
  translateReferences(defaults, defaultReferences, state)
  styles.props = defaults.share()
  for (const style of styles.items) {
    const props = style.props.copy()
    translateReferences(props, styleReferences, state)
    props.TextPr = runPropsWithIds(props.TextPr, state)
    props.ParaPr = paragraphPropsWithIds(props.ParaPr, state)
    style.props = props.share()
  }
  // Must follow the loop above, because the search compares `BasedOn` with the ids of the model.
  breakStyleCycles(styles.items)
  styles.onChange()
}

/** Breaks each cycle of styles that are based on each other: the style where the cycle closes is then based on none. */
export function breakStyleCycles(styles: readonly WordStyle[]): void {
  const byId = new Map(styles.map(style => [style.id, style]))
  // Styles whose chain is already checked. A later walk stops when it reaches one, so no style is
  // walked through twice.
  const done = new Set<WordStyle>()
  for (const start of styles) {
    const chain = new Set<WordStyle>()
    let style: WordStyle | undefined = start
    while (style && !done.has(style) && !chain.has(style)) {
      chain.add(style)
      // A style without a base, or with one that is not in the list, ends the walk.
      style = byId.get(style.props.BasedOn ?? '')
    }
    // The walk stopped at a style of its own chain, so this one closes a cycle. If A is based on
    // B, B on C and C on A, the walk from A returns to A, which loses its base, while B and C keep
    // theirs. If D is based on B in a cycle of B and C, the walk from D stops at B, and D stays
    // based on B. Stopping at a style in `done` changes nothing.
    if (style && chain.has(style)) {
      const props = style.props.copy()
      props.BasedOn = undefined
      style.props = props.share()
    }
    for (const met of chain) done.add(met)
  }
}
