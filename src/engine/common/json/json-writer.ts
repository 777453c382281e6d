import { objectRegistry } from '../base/object-registry'
import type { FieldRecord, PlainObject } from '../base/records/records'
import type { IdTranslation } from '../binary/word/file-ids'
import { CListInstance } from '../../word/text/numbering/list-instance'
import { WordStyle } from '../../word/text/styles/word-style'
import type { JsonObject } from './json-forms'

/**
 * What one conversion has written so far. The functions that write take it first: `writeDrawing(writer, drawing)` answers a tree
 * of plain values, or undefined for what has no JSON.
 */
export class CJsonWriter implements IdTranslation {
  /** The styles that were named, with those that these name, by their ids. */
  readonly styleTable = new Map<string, WordStyle>()
  /** The lists in which paragraphs stood, by their ids. */
  readonly lists = new Map<string, CListInstance>()
  /** By their ids. */
  readonly themes = new Map<string, PlainObject>()
  /** Objects that were written whole: elsewhere their ids stand for them. */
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
   * Equal formats are mostly one shared record, which is written once. `prepare` answers what is written of it. Undefined when
   * nothing is set.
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

/** The id to write; undefined when there is no such style. The styles that it names are collected too. */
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
