/** Items that this user added or removed one after the other, and that other users don't have yet. */
interface ContentChangeElement {
  readonly isAdd: boolean
  /** Position of each item at the time of its own change. Undefined if another user has removed the same item. */
  readonly positions: (number | undefined)[]
}

/**
 * This user's unsent changes of one content list, in order. Changes of other users refer to the list without them. The
 * log maps the positions of such a change to the current list, and adjusts the unsent changes as if they had been made
 * after it. Every change must therefore be mapped exactly once.
 */
export class ContentChangeLog {
  private readonly elements: ContentChangeElement[] = []

  /**
   * Adds an unsent change. Returns an array with the positions of its items, which is updated later. A position becomes
   * undefined if another user removes the same item.
   */
  add(isAdd: boolean, positions: readonly number[]): readonly (number | undefined)[] {
    const element = { isAdd, positions: [...positions] }
    this.elements.push(element)
    return element.positions
  }

  /**
   * Returns the current position for an item that another user added at `position`. Own items that were added at the
   * same place come after it.
   */
  mapAddition(position: number): number {
    let mapped = position
    for (const { isAdd, positions } of this.elements) {
      positions.forEach((itemPosition, i) => {
        if (itemPosition === undefined) return
        if (mapped <= itemPosition) positions[i] = itemPosition + 1
        else mapped += isAdd ? 1 : -1
      })
    }
    return mapped
  }

  /**
   * Returns the current position of the item that another user removed at `position`, or undefined if it is already
   * removed.
   */
  mapRemoval(position: number): number | undefined {
    let mapped = position
    for (const { isAdd, positions } of this.elements) {
      for (const [i, itemPosition] of positions.entries()) {
        if (itemPosition === undefined) continue
        if (mapped < itemPosition) {
          positions[i] = itemPosition - 1
        } else if (isAdd) {
          mapped++
        } else if (mapped > itemPosition) {
          mapped--
        } else {
          positions[i] = undefined
          return undefined
        }
      }
    }
    return mapped
  }
}
