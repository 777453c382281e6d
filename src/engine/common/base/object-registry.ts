import type { BinaryStreamReader } from './binary-stream-reader'
import type { MemoryStream } from './memory-stream'
import { onResetEngine } from './reset-engine'

export interface RegisteredObject {
  /** Unique in the page. */
  readonly id: string
}

/** An object that another instance can build from the history's bytes (see `registerObjectClass`). */
export interface RecordedObject extends RegisteredObject {
  readonly classNumber: number
  writeRecord(stream: MemoryStream): void
  readRecord(stream: BinaryStreamReader): void
}

/**
 * The model objects of the page by their ids, under which changes name them. An object takes its id and registers in
 * its constructor:
 *
 *     constructor(id = objectRegistry.newId()) {
 *       this.id = id
 *       objectRegistry.register(this)
 *     }
 *
 * An object can be found as long as something needs it: the document, the history or a held position. The registry itself
 * keeps nothing alive.
 *
 * What is not registered while a document is loaded is new: other instances don't have it. The history writes such an
 * object in front of the first change that names it, as its target or with `writeReference`.
 */
class ObjectRegistry implements RegisteredObject {
  /** The registry is itself the target of changes that belong to no object. It has the same id in every page. */
  readonly id = '0'
  private readonly objects = new Map<string, WeakRef<RegisteredObject> | RegisteredObject>([[this.id, this]])
  /** What came with a file, and is held until others come: weak references would take a third of the time of opening it. */
  private readonly loaded: RegisteredObject[] = []
  /** Goes round the objects to forget those that are gone. */
  private sweep = this.objects.entries()
  private readonly newObjects = new WeakSet<RegisteredObject>()
  /** New objects that were named since the history asked last. */
  private named: RecordedObject[] = []
  private lastNumber = 0
  private isOff = false
  private reading: 'loading' | 'pasting' | undefined

  newId(): string {
    let id
    do id = String(++this.lastNumber)
    while (this.objects.has(id))
    return id
  }

  get(id: string): RegisteredObject | undefined {
    const held = this.objects.get(id)
    return held instanceof WeakRef ? held.deref() : held
  }

  /** Does nothing during `withoutRegistration`. */
  register(object: RegisteredObject): void {
    if (this.isOff) return
    if (this.isLoading) {
      this.objects.set(object.id, object)
      this.loaded.push(object)
      return
    }
    this.objects.set(object.id, new WeakRef(object))
    this.newObjects.add(object)
    this.letGo(2)
    this.forgetDropped()
  }

  /** Of what was loaded, so many objects are held no longer. */
  private letGo(most: number): void {
    for (let count = Math.min(most, this.loaded.length); count > 0; count--) {
      const object = this.loaded.pop()!
      if (this.objects.get(object.id) === object) this.objects.set(object.id, new WeakRef(object))
    }
  }

  /** Looks at two objects for each that comes: so the dropped ones never outnumber the others for long. */
  private forgetDropped(): void {
    for (let count = 0; count < 2; count++) {
      const { done, value } = this.sweep.next()
      if (done) this.sweep = this.objects.entries()
      else if (value[1] instanceof WeakRef && !value[1].deref()) this.objects.delete(value[0])
    }
  }

  /** Runs `step` without registering the objects that it creates: those of a temporary document. */
  withoutRegistration<Result>(step: () => Result): Result {
    const before = this.isOff
    this.isOff = true
    try {
      return step()
    } finally {
      this.isOff = before
    }
  }

  /** A document, or what another user changed, is being read. */
  get isLoading(): boolean {
    return this.reading === 'loading'
  }

  /** A pasted fragment is being read. */
  get isPasting(): boolean {
    return this.reading === 'pasting'
  }

  whileLoading<Result>(step: () => Result): Result {
    if (!this.isLoading) this.letGo(Infinity)
    return this.whileReading('loading', step)
  }

  whilePasting<Result>(step: () => Result): Result {
    return this.whileReading('pasting', step)
  }

  /** Runs a step of the reading that needs the model as it is in ordinary editing. */
  whileNotReading<Result>(step: () => Result): Result {
    return this.whileReading(undefined, step)
  }

  private whileReading<Result>(reading: ObjectRegistry['reading'], step: () => Result): Result {
    const before = this.reading
    this.reading = reading
    try {
      return step()
    } finally {
      this.reading = before
    }
  }

  /** Names an object in the body of a change or in another object's record. */
  writeReference(stream: MemoryStream, object: RegisteredObject): void {
    stream.writeString(object.id)
    if (this.isNew(object)) this.named.push(object)
  }

  /** Undefined when nothing is registered under the id. */
  readReference(stream: BinaryStreamReader): RegisteredObject | undefined {
    return this.get(stream.readString())
  }

  /** Names objects in their order: what an object of the model holds, in its record. */
  writeReferences(stream: MemoryStream, objects: readonly RegisteredObject[]): void {
    stream.writeInt32(objects.length)
    for (const object of objects) this.writeReference(stream, object)
  }

  /** Objects that are not here are left out. */
  readReferences(stream: BinaryStreamReader): RegisteredObject[] {
    const objects: RegisteredObject[] = []
    for (let count = stream.available(stream.readUInt32()); count > 0 && !stream.damaged; count--) {
      const object = this.readReference(stream)
      if (object) objects.push(object)
    }
    return objects
  }

  /** Other instances would not know the object, and can be told. */
  isNew(object: RegisteredObject): object is RecordedObject {
    return 'classNumber' in object && (this.newObjects.has(object) || this.get(object.id) !== object)
  }

  /** The object's record was written: the next change can name it. */
  markKnown(object: RegisteredObject): void {
    if (this.get(object.id) !== object) this.objects.set(object.id, new WeakRef(object))
    this.newObjects.delete(object)
  }

  /** The object's record was dropped with its history point. */
  markNew(object: RegisteredObject): void {
    this.newObjects.add(object)
  }

  /** The new objects that `writeReference` named since the last call. */
  takeNamed(): readonly RecordedObject[] {
    if (this.named.length === 0) return nothing
    const { named } = this
    this.named = []
    return named
  }
}

const nothing: readonly RecordedObject[] = []

export let objectRegistry = new ObjectRegistry()

onResetEngine(() => {
  objectRegistry = new ObjectRegistry()
})
