/** One level of a place in the document: a position in the content list of `container`. */
export interface PositionLevel {
  readonly container: object
  position: number
}

/** From the outermost container to the innermost. */
export type DocumentPosition = readonly PositionLevel[]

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

  /** The levels of `position` are kept current until it is released. */
  hold(position: DocumentPosition): void {
    for (const level of position) {
      const held = { level, removedBy: [] }
      const levels = this.byContainer.get(level.container)
      if (levels) levels.push(held)
      else this.byContainer.set(level.container, [held])
    }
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
      } else if (level.position >= position) {
        level.position += count
      }
    }
  }

  itemsRemoved(container: object, position: number, count: number, change?: object): void {
    const levels = this.byContainer.get(container)
    if (!levels) return
    for (const { level, removedBy } of levels) {
      if (level.position < position) continue
      if (level.position >= position + count) {
        level.position -= count
        continue
      }
      if (change) removedBy.push({ change, offset: level.position - position })
      level.position = position
    }
  }
}
