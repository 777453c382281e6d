export const LockType = { None: 0, Mine: 1, Other: 2 } as const
export type LockType = (typeof LockType)[keyof typeof LockType]

/** Who holds a model object that several users can edit. */
export class ObjectLock {
  private type: LockType = LockType.None
  /** Empty while nobody holds the object. */
  private holder = ''

  getType(): LockType {
    return this.type
  }

  getUserId(): string {
    return this.holder
  }

  isHeldByOther(): boolean {
    return this.type === LockType.Other
  }

  take(type: typeof LockType.Mine | typeof LockType.Other, userId: string): void {
    this.type = type
    this.holder = userId
  }

  release(): void {
    this.type = LockType.None
    this.holder = ''
  }
}

/** What a command is about to do with the objects that it asks for. */
export const LockCheckKind = {
  /** Only what the command names itself is tested. */
  CheckNone: 0,
  CheckAddText: 1,
  /** Content before the cursor, or of several elements, is removed. */
  CheckRemove: 2,
  /** Content behind the cursor is removed. */
  CheckDelete: 3,
  CheckParaProps: 4,
  /** Structures are inserted: fields, tables, references. */
  CheckContent: 5,
  CheckFormValue: 6,
  /** The paragraph at the cursor, unless it is only passed. */
  CheckCurrentParagraph: 7,
  /** The content of elements that the command names. */
  CheckElementContent: 8,
} as const
export type LockCheckKind = (typeof LockCheckKind)[keyof typeof LockCheckKind]

/** Gathers the objects that one command wants to change. */
export class LockCheck {
  /** Ids of the objects that have to be locked for the command. */
  readonly wanted = new Set<string>()
  private refused = false

  add(lock: ObjectLock, id: string): void {
    if (lock.isHeldByOther()) this.refused = true
    else if (lock.getType() === LockType.None) this.wanted.add(id)
  }

  /** For reasons other than a lock: protection, restrictions, a rule of the object. */
  refuse(): void {
    this.refused = true
  }

  isRefused(): boolean {
    return this.refused
  }
}
