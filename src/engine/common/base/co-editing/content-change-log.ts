/** Own additions or removals, one item after the other, that nobody else has yet. */
interface ContentChangeElement {
  readonly isAdd: boolean
  /** The position of each item when its turn comes; undefined once another user has made the same removal. */
  readonly positions: (number | undefined)[]
}

/**
 * The own pending changes of one content list, in their order. Other users change the list as it was without them: the
 * log tells where such a change belongs now, and moves the own changes as if they had come after it. So every change
 * has to be mapped exactly once.
 */
export class ContentChangeLog {
  private readonly elements: ContentChangeElement[] = []

  /** Answers the positions as they are kept current from now on; undefined for a removal that another user made too. */
  add(isAdd: boolean, positions: readonly number[]): readonly (number | undefined)[] {
    const element = { isAdd, positions: [...positions] }
    this.elements.push(element)
    return element.positions
  }

  /** Where an item goes that another user added at `position`. At the same place, the own items stand behind it. */
  mapAddition(position: number): number {
    let mapped = position
    for (const { isAdd, positions } of this.elements) {
      positions.forEach((own, i) => {
        if (own === undefined) return
        if (mapped <= own) positions[i] = own + 1
        else mapped += isAdd ? 1 : -1
      })
    }
    return mapped
  }

  /** Where the item stands that another user removed at `position`; undefined when it is already gone. */
  mapRemoval(position: number): number | undefined {
    let mapped = position
    for (const { isAdd, positions } of this.elements) {
      for (const [i, own] of positions.entries()) {
        if (own === undefined) continue
        if (mapped < own) {
          positions[i] = own - 1
        } else if (isAdd) {
          mapped++
        } else if (mapped > own) {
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
