import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { HistoryTarget } from '../../../common/base/history/change'
import { history } from '../../../common/base/history/history'
import { registerObjectClass } from '../../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { objectRegistry, type RecordedObject } from '../../../common/base/object-registry'
import type { CListRef } from '../props/list-ref'
import { CListDefinition } from './list-definition'
import { CListInstance } from './list-instance'
import { tableItems } from './numbering-changes'
import { NumberingDFH } from './numbering-dfh'

export type NumberingItem = CListDefinition | CListInstance

/** The lists of a document, and the definitions that they share. */
export class CNumberingTable implements HistoryTarget, RecordedObject {
  readonly classNumber = NumberingDFH.Table
  readonly id: string
  /** In the order in which they are saved. `add` and `remove` change it. */
  readonly items: NumberingItem[] = []
  /** Every change raises it, undo and redo included: what was computed from the lists holds while it stands. */
  changeCount = 0
  private readonly byId = new Map<string, NumberingItem>()
  /** By the numbering style that has their levels. */
  private definitionsByStyle: ReadonlyMap<string | undefined, CListDefinition> | undefined

  constructor(id: string = objectRegistry.newId()) {
    this.id = id
    objectRegistry.register(this)
  }

  get definitions(): readonly CListDefinition[] {
    return this.items.filter(item => item instanceof CListDefinition)
  }

  get lists(): readonly CListInstance[] {
    return this.items.filter(item => item instanceof CListInstance)
  }

  /** What stands in a table already stays there. */
  add(item: NumberingItem): void {
    if (!item.table) tableItems.insert(this, this.items.length, [item])
  }

  remove(item: NumberingItem): void {
    if (item.table === this) tableItems.remove(this, this.items.indexOf(item))
  }

  /** The list that a paragraph stands in; undefined for none, be it said or not, and for one that does not exist. */
  findList(reference: Readonly<CListRef> | undefined): CListInstance | undefined {
    const list = this.byId.get(reference?.NumId ?? '')
    return list instanceof CListInstance ? list : undefined
  }

  /** The definition of that id, or the one to which a numbering style leads from there. */
  findDefinition(id: string | undefined): CListDefinition | undefined {
    const definition = this.byId.get(id ?? '')
    if (!(definition instanceof CListDefinition)) return undefined
    const { NumStyleLink: style } = definition.props
    if (style === undefined) return definition
    this.definitionsByStyle ??= new Map(this.definitions.map(owner => [owner.props.StyleLink, owner]))
    return this.definitionsByStyle.get(style) ?? definition
  }

  /** Paragraphs of the list, or of all lists of the definition, compile their properties again. */
  refreshLists(changed: NumberingItem): void {
    for (const list of this.lists) {
      if (list === changed || list.definition === changed) history.recalcData.addList(list.id)
    }
  }

  /** Follows every change of the table and of what stands in it. */
  onChange(): void {
    this.changeCount++
    this.definitionsByStyle = undefined
  }

  /** Only for the changes of `tableItems`, which record it. */
  putIn(position: number, added: readonly NumberingItem[]): void {
    this.items.splice(position, 0, ...added)
    for (const item of added) {
      this.byId.set(item.id, item)
      item.table = this
    }
  }

  /** Only for the changes of `tableItems`, which record it. */
  takeOut(position: number, count: number): void {
    for (const item of this.items.splice(position, count)) {
      this.byId.delete(item.id)
      item.table = undefined
    }
  }

  writeRecord(stream: MemoryStream): void {
    stream.writeInt32(this.items.length)
    for (const item of this.items) tableItems.list.form.write(stream, item)
  }

  readRecord(stream: BinaryStreamReader): void {
    for (let count = stream.available(stream.readUInt32()); count > 0 && !stream.damaged; count--) {
      const item = tableItems.list.form.read(stream)
      if (item && !item.table) this.putIn(this.items.length, [item])
    }
    this.onChange()
  }
}

registerObjectClass(NumberingDFH.Table, id => new CNumberingTable(id))
