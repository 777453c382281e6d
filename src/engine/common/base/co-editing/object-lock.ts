export const LockType = { None: 0, Mine: 1, Other: 2 } as const
export type LockType = (typeof LockType)[keyof typeof LockType]

/** Tells which user has locked a model object that several users can edit. */
export class ObjectLock {
  private type: LockType = LockType.None
  /** Id of the user who has the lock, or "" if there is none. */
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

  acquire(type: typeof LockType.Mine | typeof LockType.Other, userId: string): void {
    this.type = type
    this.holder = userId
  }

  release(): void {
    this.type = LockType.None
    this.holder = ''
  }
}

/** The kinds of change for which a command requests locks. */
export const LockCheckKind = {
  /** Checks only the elements that the command names itself. */
  CheckNone: 0,
  CheckAddText: 1,
  /** Removes content before the cursor or of several elements. */
  CheckRemove: 2,
  /** Removes content after the cursor. */
  CheckDelete: 3,
  CheckParaProps: 4,
  /** Inserts structures such as fields, tables or references. */
  CheckContent: 5,
  CheckFormValue: 6,
  /** Changes the paragraph at the cursor. No lock is needed if the cursor is at its end. */
  CheckCurrentParagraph: 7,
  /** Changes the content of the elements that the command names. */
  CheckElementContent: 8,
  /** Replaces the selection with something other than text, such as a table or a break. */
  CheckInsertion: 9,
} as const
export type LockCheckKind = (typeof LockCheckKind)[keyof typeof LockCheckKind]

/** Collects the objects that a command is about to change. */
export class LockCheck {
  /** Ids of the objects that must be locked for the command. */
  readonly idsToLock = new Set<string>()
  private refused = false

  add(lock: ObjectLock, id: string): void {
    if (lock.isHeldByOther()) this.refused = true
    else if (lock.getType() === LockType.None) this.idsToLock.add(id)
  }

  /** Refuses the command for a reason other than a lock, such as protection or a rule of the object. */
  refuse(): void {
    this.refused = true
  }

  isRefused(): boolean {
    return this.refused
  }
}
