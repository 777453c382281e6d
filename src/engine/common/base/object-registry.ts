import type { BinaryStreamReader } from './binary-stream-reader'
import type { MemoryStream } from './memory-stream'
import { onResetEngine } from './reset-engine'

export interface RegisteredObject {
  /** Unique in the page. */
  readonly id: string
}

/** An object that another instance can build from bytes (see `registerObjectClass`). */
export interface RecordedObject extends RegisteredObject {
  readonly classNumber: number
  writeRecord(stream: MemoryStream): void
  readRecord(stream: BinaryStreamReader): void
}

/**
 * All model objects of the page by their ids: changes name objects by them. An object takes its id and registers in its
 * constructor: `readonly id = objectRegistry.newId()`, then `objectRegistry.register(this)`.
 */
export class ObjectRegistry implements RegisteredObject {
  /** The registry is itself the target of changes that belong to no object. It has the same id in every page. */
  readonly id = '0'
  private readonly objects = new Map<string, RegisteredObject>()
  private lastNumber = 0
  private offCount = 0
  private loadingCount = 0
  private pastingCount = 0

  constructor() {
    this.objects.set(this.id, this)
  }

  newId(): string {
    let id
    do id = String(++this.lastNumber)
    while (this.objects.has(id))
    return id
  }

  get(id: string): RegisteredObject | undefined {
    return this.objects.get(id)
  }

  /** Does nothing while registration is off. */
  register(object: RegisteredObject): void {
    if (this.offCount === 0) this.objects.set(object.id, object)
  }

  /** Between this and `turnOn`, objects of a temporary document are built: they are not registered. Pairs nest. */
  turnOff(): void {
    this.offCount++
  }

  turnOn(): void {
    if (this.offCount > 0) this.offCount--
  }

  /** True while a document or another user's changes are read. */
  get isLoading(): boolean {
    return this.loadingCount > 0
  }

  /** True while a pasted fragment is read. */
  get isPasting(): boolean {
    return this.pastingCount > 0
  }

  whileLoading<Result>(load: () => Result): Result {
    this.loadingCount++
    try {
      return load()
    } finally {
      this.loadingCount--
    }
  }

  whilePasting<Result>(paste: () => Result): Result {
    this.pastingCount++
    try {
      return paste()
    } finally {
      this.pastingCount--
    }
  }
}

export let objectRegistry = new ObjectRegistry()

onResetEngine(() => {
  objectRegistry = new ObjectRegistry()
})
