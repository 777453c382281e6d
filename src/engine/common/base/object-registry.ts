import type { BinaryStreamReader } from './binary-stream-reader'
import type { MemoryStream } from './memory-stream'
import { onResetEngine } from './reset-engine'

export interface RegisteredObject {
  /** Unique id within the page. */
  readonly id: string
}

/** An object that other users' editors can create from the bytes of the history (see `registerObjectClass`). */
export interface RecordedObject extends RegisteredObject {
  readonly classNumber: number
  writeRecord(stream: MemoryStream): void
  readRecord(stream: BinaryStreamReader): void
}

/**
 * The model objects of the page by their ids, by which changes refer to them. The constructor of an object takes the id
 * from `newId`, or an id that it is given, and calls `register`.
 *
 * An object can be found as long as the document, the history or a held position refers to it. Apart from objects that
 * were just loaded, or created in `whileCreatingMany`, the registry itself has only weak references.
 *
 * Objects that aren't created during `whileLoading` are new: other users' editors don't have them. The history writes
 * such an object before the first change that refers to it, as its target or with `writeReference`.
 */
class ObjectRegistry implements RegisteredObject {
  /**
   * Id of the registry itself, which is the target of changes that belong to no object. It is the same on every page.
   */
  readonly id = '0'
  private readonly objects = new Map<string, WeakRef<RegisteredObject> | RegisteredObject>([[this.id, this]])
  /**
   * Objects from a file. They have strong references until others are created, because weak references would take a
   * third of the time of opening the file.
   */
  private readonly loaded: RegisteredObject[] = []
  /** Objects created in `whileCreatingMany`. They have strong references for the same reason. */
  private readonly created: RegisteredObject[] = []
  /** Iterates over the objects repeatedly to remove those that were garbage-collected. */
  private sweep = this.objects.entries()
  private readonly newObjects = new WeakSet<RegisteredObject>()
  /** New objects that were referred to since the last call of `drainReferencedObjects`. */
  private referencedObjects: RecordedObject[] = []
  private lastNumber = 0
  private isOff = false
  private isCreatingMany = false
  private reading: 'loading' | 'pasting' | undefined

  newId(): string {
    let id
    do id = String(++this.lastNumber)
    while (this.objects.has(id))
    return id
  }

  get(id: string): RegisteredObject | undefined {
    const reference = this.objects.get(id)
    return reference instanceof WeakRef ? reference.deref() : reference
  }

  /** Registers an object under its id. Does nothing during `withoutRegistration`. */
  register(object: RegisteredObject): void {
    if (this.isOff) return
    if (this.isLoading) {
      this.objects.set(object.id, object)
      this.loaded.push(object)
      return
    }
    this.newObjects.add(object)
    if (this.isCreatingMany) {
      this.objects.set(object.id, object)
      this.created.push(object)
      return
    }
    this.objects.set(object.id, new WeakRef(object))
    this.letGo(this.created.length > 0 ? this.created : this.loaded, 2)
    this.forgetDropped()
  }

  /** Replaces the strong references to at most `most` of the objects by weak ones, and removes them from the list. */
  private letGo(objects: RegisteredObject[], most = Infinity): void {
    for (let count = Math.min(most, objects.length); count > 0; count--) {
      const object = objects.pop()!
      if (this.objects.get(object.id) === object) this.objects.set(object.id, new WeakRef(object))
    }
  }

  /**
   * Checks two objects each time one is registered, so that the garbage-collected ones never outnumber the others for
   * long.
   */
  private forgetDropped(): void {
    for (let count = 0; count < 2; count++) {
      const { done, value } = this.sweep.next()
      if (done) this.sweep = this.objects.entries()
      else if (value[1] instanceof WeakRef && !value[1].deref()) this.objects.delete(value[0])
    }
  }

  /** Runs `step` without registering the objects that it creates, such as those of a temporary document. */
  withoutRegistration<Result>(step: () => Result): Result {
    const before = this.isOff
    this.isOff = true
    try {
      return step()
    } finally {
      this.isOff = before
    }
  }

  /**
   * Runs a step that can create very many objects, such as the cells of a long table. The registry refers to them
   * strongly until others are created, because this is much faster.
   */
  whileCreatingMany<Result>(step: () => Result): Result {
    const before = this.isCreatingMany
    if (!before) this.letGo(this.created)
    this.isCreatingMany = true
    try {
      return step()
    } finally {
      this.isCreatingMany = before
    }
  }

  /** Whether a document or changes of another user are being read. */
  get isLoading(): boolean {
    return this.reading === 'loading'
  }

  /** Whether a pasted fragment is being read. */
  get isPasting(): boolean {
    return this.reading === 'pasting'
  }

  whileLoading<Result>(step: () => Result): Result {
    if (!this.isLoading) {
      this.letGo(this.loaded)
      this.letGo(this.created)
    }
    return this.whileReading('loading', step)
  }

  whilePasting<Result>(step: () => Result): Result {
    return this.whileReading('pasting', step)
  }

  /** Runs a step of reading that needs the model to behave as in ordinary editing. */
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

  /** Writes the id of an object into a change or into the record of another object. */
  writeReference(stream: MemoryStream, object: RegisteredObject): void {
    stream.writeString(object.id)
    if (this.isNew(object)) this.referencedObjects.push(object)
  }

  /** Reads an id and returns its object, or undefined if no object is registered under it. */
  readReference(stream: BinaryStreamReader): RegisteredObject | undefined {
    return this.get(stream.readString())
  }

  /** Writes the number of objects and their ids, in order. */
  writeReferences(stream: MemoryStream, objects: readonly RegisteredObject[]): void {
    stream.writeInt32(objects.length)
    for (const object of objects) this.writeReference(stream, object)
  }

  /** Reads a list of ids and returns their objects. Ids without a registered object are left out. */
  readReferences(stream: BinaryStreamReader): RegisteredObject[] {
    const objects: RegisteredObject[] = []
    for (let count = stream.available(stream.readUInt32()); count > 0 && !stream.damaged; count--) {
      const object = this.readReference(stream)
      if (object) objects.push(object)
    }
    return objects
  }

  /** Whether the object is unknown to other users' editors and can be sent to them. */
  isNew(object: RegisteredObject): object is RecordedObject {
    return 'classNumber' in object && (this.newObjects.has(object) || this.get(object.id) !== object)
  }

  /** Marks an object as known to other users' editors, because its record has been written. */
  markKnown(object: RegisteredObject): void {
    if (this.get(object.id) !== object) this.objects.set(object.id, new WeakRef(object))
    this.newObjects.delete(object)
  }

  /** Marks an object as new again, because its record was dropped with its history point. */
  markNew(object: RegisteredObject): void {
    this.newObjects.add(object)
  }

  /** Returns the new objects that `writeReference` has referred to since the last call, and forgets them. */
  drainReferencedObjects(): readonly RecordedObject[] {
    if (this.referencedObjects.length === 0) return noObjects
    const { referencedObjects } = this
    this.referencedObjects = []
    return referencedObjects
  }
}

const noObjects: readonly RecordedObject[] = []

export let objectRegistry = new ObjectRegistry()

onResetEngine(() => {
  objectRegistry = new ObjectRegistry()
})
