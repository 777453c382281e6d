/** One level of a place in the document: a position in the content list of `container`. */
export interface PositionLevel {
  /** Another one after the content that stands here was split off. */
  container: object
  position: number
  /** The end of a range: it stays in front of what is added at it. */
  readonly isEnd?: boolean
}

/** From the outermost container to the innermost. */
type DocumentPosition = readonly PositionLevel[]

interface HeldLevel {
  readonly level: PositionLevel
  /** The changes that removed what stood here, the last one on top; when one is taken back, the position returns. */
  readonly removedBy: { readonly change: object; readonly offset: number }[]
}

/**
 * Positions that somebody keeps while others change the document: saved cursors, marks, places that a search found.
 * Every addition and removal of content moves them; its cost depends only on those held in the changed container.
 */
export class HeldPositions {
  private readonly byContainer = new Map<object, HeldLevel[]>()
  private lifted: HeldLevel[] = []

  /** The levels of `position` are kept current until it is released. */
  hold(position: DocumentPosition): void {
    for (const level of position) this.put({ level, removedBy: [] })
  }

  private put(held: HeldLevel): void {
    const levels = this.byContainer.get(held.level.container)
    if (levels) levels.push(held)
    else this.byContainer.set(held.level.container, [held])
  }

  /** Somebody keeps a position in the content of `container`. */
  isHeld(container: object): boolean {
    return this.byContainer.has(container)
  }

  /**
   * Somebody keeps a position between the content of `left`, of that length, and of `right`, which would not find back when
   * they are joined and parted again: a start goes to the right then, an end to the left, unless nothing stands there.
   */
  isHeldBetween(left: object, length: number, right: object): boolean {
    const isHeldAt = (container: object, position: number, isEnd: boolean): boolean => {
      const levels = this.byContainer.get(container) ?? []
      return levels.some(({ level }) => level.position === position && (level.isEnd ?? false) === isEnd)
    }
    return isHeldAt(left, length, false) || isHeldAt(right, 0, true) || (length === 0 && this.isHeld(left))
  }

  release(position: DocumentPosition): void {
    for (const level of position) {
      const levels = this.byContainer.get(level.container)
      if (!levels) continue
      const index = levels.findIndex(held => held.level === level)
      if (index >= 0) levels.splice(index, 1)
      if (levels.length === 0) this.byContainer.delete(level.container)
    }
  }

  /** `change`: the recorded change whose undo would remove the items again, or whose undo brought them back. */
  itemsAdded(container: object, position: number, count: number, change?: object): void {
    const levels = this.byContainer.get(container)
    if (!levels) return
    for (const { level, removedBy } of levels) {
      const last = removedBy.at(-1)
      if (last && last.change === change) {
        removedBy.pop()
        level.position = position + last.offset
      } else if (level.isEnd ? level.position > position : level.position >= position) {
        level.position += count
      }
    }
  }

  itemsRemoved(container: object, position: number, count: number, change?: object): void {
    const levels = this.byContainer.get(container)
    if (!levels) return
    for (const { level, removedBy } of levels) {
      // The start of a range belongs to the item behind it, its end to the one before.
      const item = level.isEnd ? level.position - 1 : level.position
      if (item < position) continue
      if (item >= position + count) {
        level.position -= count
        continue
      }
      if (change) removedBy.push({ change, offset: level.position - position })
      level.position = position
    }
  }

  /** What is held from `position` on leaves the container, whose content there is about to move, until `settle`. */
  lift(container: object, position: number): void {
    const levels = this.byContainer.get(container) ?? []
    this.byContainer.delete(container)
    this.lifted = []
    for (const held of levels) {
      const { level } = held
      const goes = level.isEnd && position > 0 ? level.position > position : level.position >= position
      if (!goes) {
        this.put(held)
        continue
      }
      level.position -= position
      this.lifted.push(held)
    }
  }

  /** Gives what was lifted its place where the content begins now. */
  settle(container: object, position: number): void {
    for (const held of this.lifted) {
      held.level.container = container
      held.level.position += position
      this.put(held)
    }
    this.lifted = []
  }
}
