import { coEditing } from '../../../common/base/co-editing/co-editing-manager'
import type { PositionLevel } from '../../../common/base/co-editing/held-positions'
import type { ItemParent, ParagraphItem } from '../item-contract'
import type { CTextRun } from '../run/text-run'
import type { CParagraph } from '../paragraph/paragraph'

/**
 * A position in a paragraph: the index of an item at level 0, the index inside that item at level 1, and so on down to
 * an element of a run.
 */
export class CParagraphContentPos {
  private readonly indexes: number[]

  constructor(...indexes: number[]) {
    this.indexes = indexes
  }

  /** Index of the deepest level. It is 0 if the position only names an item, and -1 if the position is empty. */
  get depth(): number {
    return this.indexes.length - 1
  }

  /** Returns the index at a level. Below the deepest level it is 0, which means the start of the item. */
  get(level: number): number {
    return this.indexes[level] ?? 0
  }

  /** Sets the index at a level and removes the levels below it. */
  update(index: number, level: number): void {
    this.indexes.length = Math.min(this.indexes.length, level + 1)
    this.setAtLevel(index, level)
  }

  /** Sets the index at a level and keeps the levels below it. */
  setAtLevel(index: number, level: number): void {
    while (this.indexes.length < level) this.indexes.push(0)
    this.indexes[level] = index
  }

  /** Adds a level below the deepest one. */
  append(index: number): void {
    this.indexes.push(index)
  }

  copy(): CParagraphContentPos {
    return new CParagraphContentPos(...this.indexes)
  }

  /**
   * Returns -1 if this position comes first, 1 if it comes last, and 0 if they are equal. The start of an item comes
   * before the places inside it.
   */
  compare(other: CParagraphContentPos): -1 | 0 | 1 {
    const common = Math.min(this.indexes.length, other.indexes.length)
    for (let level = 0; level < common; level++) {
      const difference = this.get(level) - other.get(level)
      if (difference !== 0) return difference < 0 ? -1 : 1
    }
    const levels = this.depth - other.depth
    return levels === 0 ? 0 : levels < 0 ? -1 : 1
  }

  isEqual(other: CParagraphContentPos): boolean {
    return this.compare(other) === 0
  }
}

export function isParagraphItem(object: object): object is ParagraphItem {
  return 'itemKind' in object
}

export function isTextRun(object: object): object is CTextRun {
  return isParagraphItem(object) && object.itemKind === 'run'
}

/** Returns the path from the paragraph to an item, or undefined if the item is in no paragraph. */
export function findItem(item: ParagraphItem): CParagraphContentPos | undefined {
  const path: number[] = []
  let next: ParagraphItem | ItemParent | undefined = item
  while (next && isParagraphItem(next)) {
    const { parent }: ParagraphItem = next
    const index = parent ? parent.content.indexOf(next) : -1
    if (index < 0) return undefined
    path.unshift(index)
    next = parent
  }
  return new CParagraphContentPos(...path)
}

/**
 * A place in a text that remains correct while the text changes, including undo and redo. It follows the characters
 * around it, even if runs and paragraphs are split or joined. Content correction doesn't remove a run with such a
 * place.
 */
export class CParagraphNearPos {
  private readonly level: PositionLevel

  /** Begins to track the place. `isEnd` marks the end of a range, which stays before anything that is added there. */
  constructor(run: CTextRun, position: number, { isEnd = false } = {}) {
    this.level = { container: run, position, isEnd }
    coEditing.positions.hold([this.level])
  }

  get run(): CTextRun | undefined {
    return isTextRun(this.level.container) ? this.level.container : undefined
  }

  /** Index in the run. */
  get position(): number {
    return this.level.position
  }

  get paragraph(): CParagraph | undefined {
    return this.run?.paragraph
  }

  /** Returns the position in the paragraph, or undefined if the run has been removed from it. */
  getContentPos(): CParagraphContentPos | undefined {
    const path = this.run && findItem(this.run)
    path?.append(this.position)
    return path
  }

  /** Ends the tracking of the place. */
  release(): void {
    coEditing.positions.release([this.level])
  }
}
