import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import type { HistoryTarget } from '../../common/base/history/change'
import { insertAt, RecordedList } from '../../common/base/history/content-change'
import { ofClass } from '../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../common/base/memory-stream'
import { objectRegistry, type RecordedObject, type RegisteredObject } from '../../common/base/object-registry'
import { reference } from '../../common/base/records/records'

/** An object that belongs to at most one collection. */
export interface CollectedObject extends RecordedObject {
  /** Collection that holds the object, or undefined. It is set by the collection itself. */
  collection: object | undefined
}

/**
 * Objects that a document's texts refer to by id, such as its styles or lists. Additions and removals are recorded in
 * the history.
 */
export abstract class CObjectCollection<Item extends CollectedObject> implements HistoryTarget, RecordedObject {
  abstract readonly classNumber: number
  readonly id: string
  private readonly members: Item[] = []
  /** Objects in the order in which they are saved. */
  readonly items: readonly Item[] = this.members
  /**
   * Number of changes to the collection and its objects so far, including undo and redo. Values computed from them are
   * valid until it changes.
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

  /** Adds an object at the end, unless it already belongs to a collection. */
  add(item: Item): void {
    if (!item.collection) this.content.insert(this, this.items.length, [item])
  }

  remove(item: Item): void {
    if (item.collection === this) this.content.remove(this, this.items.indexOf(item))
  }

  /** Called after every change to the collection or its objects. */
  onChange(): void {
    this.changeCount++
  }

  /** Called after every change to an object of the collection. */
  onItemChanged(item: Item): void {
    this.onChange()
    this.markUsersOf(item)
  }

  /** Records in the history which texts use the object, so that the next layout updates them. */
  protected abstract markUsersOf(item: Item): void

  /**
   * Inserts objects without recording the change. Only for `content`, which records its changes itself, and for a
   * collection that is being read.
   */
  putIn(position: number, added: readonly Item[]): void {
    insertAt(this.members, position, added)
    for (const item of added) {
      this.byId.set(item.id, item)
      item.collection = this
      this.markUsersOf(item)
    }
  }

  /** Removes objects without recording the change. Only for `content`, which records its changes itself. */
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

/** Creates the recorded list of objects for one class of collections. Called once, when the module loads. */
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
