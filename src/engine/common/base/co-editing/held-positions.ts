/** One level of a position in the document: an index in the content list of `container`. */
export interface PositionLevel {
  /** Object that has the content list. It is replaced if the content at this position is moved to another object. */
  container: object
  position: number
  /** Whether this is the end of a range. The end doesn't move when content is added exactly there. */
  readonly isEnd?: boolean
}

/** The levels of a position, from the outermost container to the innermost. */
type DocumentPosition = readonly PositionLevel[]

interface HeldLevel {
  readonly level: PositionLevel
  /**
   * The changes that removed the content at this position, the latest one last. If such a change is undone, the
   * position is restored.
   */
  readonly removedBy: { readonly change: object; readonly offset: number }[]
}

/**
 * Positions that are updated when the document changes, such as saved cursors, marks and search results. The time for
 * an update depends only on the number of positions in the changed container.
 */
export class HeldPositions {
  private readonly byContainer = new Map<object, HeldLevel[]>()
  private lifted: HeldLevel[] = []

  /** Keeps all levels of `position` up to date until it is released. */
  hold(position: DocumentPosition): void {
    for (const level of position) this.put({ level, removedBy: [] })
  }

  private put(heldLevel: HeldLevel): void {
    const levels = this.byContainer.get(heldLevel.level.container)
    if (levels) levels.push(heldLevel)
    else this.byContainer.set(heldLevel.level.container, [heldLevel])
  }

  /** Whether any position in the content of `container` is held. */
  isHeld(container: object): boolean {
    return this.byContainer.has(container)
  }

  /**
   * Whether a held position at the end of `left` (whose content has `length` items) or at the start of `right` would
   * change if the two were joined and split again. After that, the start of a range at the border is in `right`, and
   * the end of a range is in `left` unless `left` is empty.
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
      const index = levels.findIndex(heldLevel => heldLevel.level === level)
      if (index >= 0) levels.splice(index, 1)
      if (levels.length === 0) this.byContainer.delete(level.container)
    }
  }

  /**
   * Updates the held positions after an addition. `change` is the recorded change that added the items, or whose undo
   * restored them.
   */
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
      // The start of a range belongs to the item after it, and the end to the item before it.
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

  /**
   * Removes the held positions from `position` on, because the content there is about to move to another container.
   * `settle` adds them again.
   */
  lift(container: object, position: number): void {
    const levels = this.byContainer.get(container) ?? []
    this.byContainer.delete(container)
    this.lifted = []
    for (const heldLevel of levels) {
      const { level } = heldLevel
      const goes = level.isEnd && position > 0 ? level.position > position : level.position >= position
      if (!goes) {
        this.put(heldLevel)
        continue
      }
      level.position -= position
      this.lifted.push(heldLevel)
    }
  }

  /** Adds the positions that `lift` removed to `container`, where the moved content begins at `position`. */
  settle(container: object, position: number): void {
    for (const heldLevel of this.lifted) {
      heldLevel.level.container = container
      heldLevel.level.position += position
      this.put(heldLevel)
    }
    this.lifted = []
  }
}
