import type { BinaryStreamReader } from '../binary-stream-reader'
import type { MemoryStream } from '../memory-stream'
import { objectRegistry, type RegisteredObject } from '../object-registry'
import { Kind } from './kind'

/**
 * A model object that is stored by its id. Used for content lists and for recorded values that refer to another object.
 * Reading returns undefined if the object is missing or `isItem` rejects it.
 */
export function reference<Item extends RegisteredObject>(
  isItem: (object: RegisteredObject) => object is Item,
): Reference<Item> {
  return new Reference(isItem)
}

class Reference<Item extends RegisteredObject> extends Kind<Item> {
  /** Tells content lists that `read` returns the object itself, not a copy. */
  readonly isReference = true
  private readonly isItem: (object: RegisteredObject) => object is Item

  constructor(isItem: (object: RegisteredObject) => object is Item) {
    super()
    this.isItem = isItem
  }

  write(stream: MemoryStream, item: Item): void {
    objectRegistry.writeReference(stream, item)
  }

  read(stream: BinaryStreamReader): Item | undefined {
    const object = objectRegistry.readReference(stream)
    return object && this.isItem(object) ? object : undefined
  }
}
