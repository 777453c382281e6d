import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import type { HistoryTarget } from '../../common/base/history/change'
import { insertAt, RecordedList } from '../../common/base/history/content-change'
import { ofClass } from '../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../common/base/memory-stream'
import { objectRegistry, type RecordedObject, type RegisteredObject } from '../../common/base/object-registry'
import { reference } from '../../common/base/records/records'

/** What stands in a collection, and in no other. */
export interface CollectedObject extends RecordedObject {
  /** Undefined while the object stands nowhere. The collection keeps it right. */
  collection: object | undefined
}

/**
 * Objects that the texts of a document refer to by their ids: its styles, or its lists. Additions and removals are
 * recorded.
 */
export abstract class CObjectCollection<Item extends CollectedObject> implements HistoryTarget, RecordedObject {
  abstract readonly classNumber: number
  readonly id: string
  private readonly members: Item[] = []
  /** In the order in which they are saved. */
  readonly items: readonly Item[] = this.members
  /**
   * Every change of the collection and of what stands in it raises it, undo and redo included: what was computed from
   * them holds while it stands.
   */
  changeCount = 0
  private readonly byId = new Map<string, Item>()
  private readonly content: RecordedList<CObjectCollection<Item>, Item>

  constructor(content: RecordedList<CObjectCollection<Item>, Item>, id: string = objectRegistry.newId()) {
    this.content = content
    this.id = id
    objectRegistry.register(this)
  }

  get(id: string | undefined): Item | undefined {
    return id === undefined ? undefined : this.byId.get(id)
  }

  /** What stands in a collection already stays there. */
  add(item: Item): void {
    if (!item.collection) this.content.insert(this, this.items.length, [item])
  }

  remove(item: Item): void {
    if (item.collection === this) this.content.remove(this, this.items.indexOf(item))
  }

  /** Follows every change of the collection and of what stands in it. */
  onChange(): void {
    this.changeCount++
  }

  /** Follows every change of an item, and its coming and going. */
  onItemChanged(item: Item): void {
    this.onChange()
    this.markUsersOf(item)
  }

  /** Tells the history whose users the next layout pass has to mark. */
  protected abstract markUsersOf(item: Item): void

  /** Only for the changes of the content, which record it. */
  putIn(position: number, added: readonly Item[]): void {
    insertAt(this.members, position, added)
    for (const item of added) {
      this.byId.set(item.id, item)
      item.collection = this
      this.markUsersOf(item)
    }
  }

  /** Only for the changes of the content, which record it. */
  takeOut(position: number, count: number): void {
    for (const item of this.members.splice(position, count)) {
      this.byId.delete(item.id)
      item.collection = undefined
      this.markUsersOf(item)
    }
  }

  writeRecord(stream: MemoryStream): void {
    stream.writeInt32(this.items.length)
    for (const item of this.items) this.content.list.form.write(stream, item)
  }

  readRecord(stream: BinaryStreamReader): void {
    for (let count = stream.available(stream.readUInt32()); count > 0 && !stream.damaged; count--) {
      const item = this.content.list.form.read(stream)
      if (item && !item.collection) this.putIn(this.items.length, [item])
    }
    this.onChange()
  }
}

/** The changes of content of one class of collections. Made once, when the module loads. */
export function collectionContent<Item extends CollectedObject>(
  classNumber: number,
  addType: number,
  removeType: number,
  isItem: (object: RegisteredObject) => object is Item,
): RecordedList<CObjectCollection<Item>, Item> {
  return new RecordedList<CObjectCollection<Item>, Item>({
    addType,
    removeType,
    isTarget: ofClass(classNumber),
    isSecondary: true,
    form: reference(isItem),
    items: collection => collection.items,
    accepts: (_, item) => !item.collection,
    insert: (collection, position, added) => collection.putIn(position, added),
    remove: (collection, position, count) => collection.takeOut(position, count),
    after: collection => collection.onChange(),
  })
}
