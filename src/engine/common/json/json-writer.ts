import { objectRegistry } from '../base/object-registry'
import type { FieldRecord, PlainObject } from '../base/records/records'
import type { IdTranslation } from '../binary/word/file-ids'
import { CListInstance } from '../../word/text/numbering/list-instance'
import { WordStyle } from '../../word/text/styles/word-style'
import type { JsonObject } from './json-forms'

/**
 * State of one conversion to JSON. It is the first parameter of all functions that write something, such as
 * `writeDrawing(writer, drawing)`. They return plain values, or undefined for an object without a JSON format.
 */
export class CJsonWriter implements IdTranslation {
  /** The styles that were referred to, and the styles that these refer to, by id. */
  readonly styleTable = new Map<string, WordStyle>()
  /** The lists of the paragraphs that were written, by id. */
  readonly lists = new Map<string, CListInstance>()
  /** The themes that were written, by id. */
  readonly themes = new Map<string, PlainObject>()
  /** Objects that were written completely. Anything else that contains them writes only their ids. */
  readonly written = new Set<object>()
  private readonly records = new Map<FieldRecord, PlainObject>()

  style(id: string): string | undefined {
    return collectStyle(this, id)
  }

  list(id: string): string | undefined {
    const list = objectRegistry.get(id)
    if (!(list instanceof CListInstance)) return undefined
    this.lists.set(id, list)
    return id
  }

  /**
   * Writes formatting. Equal formatting is usually one shared record, which is converted only once. `prepare` returns
   * the record that is written. Returns undefined if nothing is set.
   */
  write<Record extends FieldRecord>(
    form: JsonObject<Record>,
    record: Readonly<Record>,
    prepare: (record: Readonly<Record>) => Readonly<Record>,
  ): PlainObject | undefined {
    if (!record.hasAny()) return undefined
    let plain = this.records.get(record)
    if (!plain) this.records.set(record, (plain = form.toPlain(prepare(record))))
    return plain
  }
}

/**
 * Adds a style to `styleTable`, with the styles that it refers to. Returns its id, or undefined if there is no such
 * style.
 */
export function collectStyle(writer: CJsonWriter, id: string | undefined): string | undefined {
  const { styleTable } = writer
  const found: (string | undefined)[] = [id]
  for (const next of found) {
    const style = next === undefined || styleTable.has(next) ? undefined : objectRegistry.get(next)
    if (!(style instanceof WordStyle)) continue
    styleTable.set(style.id, style)
    found.push(style.props.BasedOn, style.props.Next, style.props.Link)
  }
  return id !== undefined && styleTable.has(id) ? id : undefined
}
