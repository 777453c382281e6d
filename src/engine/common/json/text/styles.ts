import { enumeration, type Kind, type PlainObject } from '../../base/records/records'
import { breakStyleCycles } from '../../binary/word/styles-table'
import { paragraphPropsWithIds, runPropsWithIds } from '../../binary/word/file-ids'
import { CTableStylePart, CTableStyleParts, CWordStyleProps, StyleType } from '../../../word/text/styles/style-props'
import { WordStyle } from '../../../word/text/styles/word-style'
import { isObject, jsonObject, type JsonObject } from '../json-forms'
import type { CJsonReader } from '../json-reader'
import type { CJsonWriter } from '../json-writer'
import { pPr, rPr } from './run-and-paragraph-props'
import { tblPr, tcPr, trPr } from './table-props'

const formatting = {
  TextPr: ['rPr', rPr],
  ParaPr: ['pPr', pPr],
  TablePr: ['tblPr', tblPr],
  TableRowPr: ['trPr', trPr],
  TableCellPr: ['tcPr', tcPr],
} as const

/** Creates the JSON format for the parts of a table style. The parts have the same names as in files. */
export function tableStyleParts(part: Kind<CTableStylePart>): JsonObject<CTableStyleParts> {
  return jsonObject(CTableStyleParts, {
    wholeTable: ['wholeTbl', part],
    bandedRow: ['band1H', part],
    bandedRowEven: ['band2H', part],
    bandedColumn: ['band1V', part],
    bandedColumnEven: ['band2V', part],
    lastColumn: ['lastCol', part],
    firstColumn: ['firstCol', part],
    lastRow: part,
    bottomRightCell: ['seCell', part],
    bottomLeftCell: ['swCell', part],
    firstRow: part,
    topRightCell: ['neCell', part],
    topLeftCell: ['nwCell', part],
  })
}

/** Parts of a table style, which are written into the object of the style itself. */
const styleParts = tableStyleParts(jsonObject(CTableStylePart, formatting))

const { Paragraph: paragraph, Numbering: numbering, Table: table, Character: character } = StyleType

const style = jsonObject(CWordStyleProps, {
  Name: 'name',
  Type: ['styleType', enumeration({ paragraph, numbering, table, character })],
  BasedOn: 'basedOn',
  Next: 'next',
  Link: 'link',
  UiPriority: 'uiPriority',
  QFormat: 'qFormat',
  Hidden: 'hidden',
  SemiHidden: 'semiHidden',
  UnhideWhenUsed: 'unhideWhenUsed',
  Custom: 'customStyle',
  ...formatting,
  Parts: false,
})

const references = ['BasedOn', 'Next', 'Link'] as const

/** Writes the styles that were referred to, by id. Returns undefined if there are none. */
export function writeStyleTable(writer: CJsonWriter): PlainObject | undefined {
  const written = new Map<string, PlainObject>()
  // The table can grow during this loop, because the lists of a style can refer to further styles.
  for (const [id, { props }] of writer.styleTable) {
    const named = props.copy()
    for (const name of references) named[name] = props[name] !== undefined ? writer.style(props[name]) : undefined
    named.TextPr = runPropsWithIds(props.TextPr, writer)
    named.ParaPr = paragraphPropsWithIds(props.ParaPr, writer)
    written.set(id, { styleId: id, ...style.toPlain(named), ...styleParts.toPlain(props.Parts), type: 'style' })
  }
  return written.size > 0 ? Object.fromEntries(written) : undefined
}

/**
 * Returns the formatting of a style as JSON text. The ids of its lists are left out, because they differ between
 * documents.
 */
function writeLook({
  Type,
  TextPr,
  ParaPr,
  TablePr,
  TableRowPr,
  TableCellPr,
  Parts,
}: Readonly<CWordStyleProps>): string {
  const look = new CWordStyleProps({ Type, TextPr, ParaPr, TablePr, TableRowPr, TableCellPr })
  const withoutLists = (key: string, value: unknown): unknown => (key === 'numId' ? undefined : value)
  return JSON.stringify([style.toPlain(look), styleParts.toPlain(Parts)], withoutLists)
}

/**
 * Reads styles. If the document has a style of the same name and formatting, texts use that one. Otherwise, the new
 * style is added to the document when something first refers to it, together with the styles that it is based on or
 * linked to. If its name is taken, it gets a number, as in "Quote 1".
 */
export function readStyleTable(reader: CJsonReader, plain: unknown): void {
  if (!isObject(plain)) return
  const { styleCollection: collection } = reader
  const created = new Map<string, WordStyle>()
  const used = new Set<string>()
  const newNames = new Set<string>()
  const waiting: WordStyle[] = []
  // Styles can refer to each other in long chains and in circles, so they wait in a list instead of being handled
  // recursively.
  const use = (style: WordStyle | undefined): void => {
    if (!style || used.has(style.id)) return
    used.add(style.id)
    if (waiting.push(style) > 1) return
    for (const next of waiting) {
      translateIds(reader, next)
      const { BasedOn, Link } = next.props
      for (const id of [BasedOn, Link]) use(created.get(id ?? ''))
      reader.join(() => {
        dropReferences(next, other => used.has(other) || collection?.get(other) !== undefined)
        collection?.add(next)
      })
    }
    waiting.length = 0
  }
  for (const [id, plainStyle] of Object.entries(plain)) {
    const props = style.fromPlain(plainStyle)
    if (!props) continue
    props.Parts = styleParts.fromPlain(plainStyle) ?? props.Parts
    const { Name: name } = props
    const look = writeLook(props)
    let known = name === undefined ? undefined : collection?.findIdByName(name)
    const isTaken = (): boolean =>
      newNames.has(props.Name ?? '') || (known !== undefined && writeLook(collection!.get(known)!.props) !== look)
    for (let number = 1; isTaken(); number++) {
      props.Name = `${name} ${number}`
      known = collection?.findIdByName(props.Name)
    }
    if (known !== undefined) {
      reader.styles.set(id, { id: known, use() {} })
      continue
    }
    if (props.Name !== undefined) newNames.add(props.Name)
    const newStyle = new WordStyle(props)
    created.set(newStyle.id, newStyle)
    reader.styles.set(id, { id: newStyle.id, use: () => use(newStyle) })
  }
  for (const newStyle of created.values()) {
    const props = newStyle.props.copy()
    for (const name of references) props[name] = reader.styles.get(props[name] ?? '')?.id
    newStyle.props = props.share()
  }
  breakStyleCycles([...created.values()])
}

/** Replaces the ids in the text and paragraph properties of a style, which also adds its lists to the document. */
function translateIds(reader: CJsonReader, newStyle: WordStyle): void {
  const props = newStyle.props.copy()
  props.TextPr = runPropsWithIds(props.TextPr, reader)
  props.ParaPr = paragraphPropsWithIds(props.ParaPr, reader)
  newStyle.props = props.share()
}

/** Removes references to styles that were not added, such as the style of the next paragraph. */
function dropReferences(newStyle: WordStyle, isThere: (id: string) => boolean): void {
  const props = newStyle.props.copy()
  for (const name of references) {
    const id = props[name]
    if (id !== undefined && !isThere(id)) props[name] = undefined
  }
  newStyle.props = props.share()
}
