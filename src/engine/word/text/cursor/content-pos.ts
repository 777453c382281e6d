import { coEditing } from '../../../common/base/co-editing/co-editing-manager'
import type { PositionLevel } from '../../../common/base/co-editing/held-positions'
import type { ItemParent, ParagraphItem } from '../item-contract'
import type { CTextRun } from '../run/text-run'
import type { CParagraph } from '../paragraph/paragraph'

/**
 * A place in a paragraph: the index of an item at level 0, the index inside that item at level 1, and so on down to an
 * element of a run.
 */
export class CParagraphContentPos {
  private readonly indexes: number[]

  constructor(...indexes: number[]) {
    this.indexes = indexes
  }

  /** Index of the deepest level; 0 when only an item is named, -1 for an empty position. */
  get depth(): number {
    return this.indexes.length - 1
  }

  /** 0 below the deepest level: the start of what is named. */
  get(level: number): number {
    return this.indexes[level] ?? 0
  }

  /** Sets the index at the level, and drops the levels below it. */
  update(index: number, level: number): void {
    this.indexes.length = Math.min(this.indexes.length, level + 1)
    this.setAtLevel(index, level)
  }

  /** Sets the index at the level; the levels below it stay. */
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

  /** -1 when this position comes first, 1 when it comes last. The start of an item comes before the places inside it. */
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

/** The path to an item from its paragraph; undefined when it stands in none. */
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
 * A place in a text that somebody keeps while the text changes, undo and redo included. It goes along with the
 * characters around it, also when runs and paragraphs are split and joined. Content correction leaves a run standing
 * where a place is held.
 */
export class CParagraphNearPos {
  private readonly level: PositionLevel

  /** `isEnd`: the end of a range, which stays in front of what is added there. */
  constructor(run: CTextRun, position: number, { isEnd = false } = {}) {
    this.level = { container: run, position, isEnd }
    coEditing.positions.hold([this.level])
  }

  get run(): CTextRun | undefined {
    return isTextRun(this.level.container) ? this.level.container : undefined
  }

  /** In the run. */
  get position(): number {
    return this.level.position
  }

  get paragraph(): CParagraph | undefined {
    return this.run?.paragraph
  }

  /** Undefined when the run has been removed from its paragraph. */
  getContentPos(): CParagraphContentPos | undefined {
    const path = this.run && findItem(this.run)
    path?.append(this.position)
    return path
  }

  /** Nobody keeps the place any more. */
  release(): void {
    coEditing.positions.release([this.level])
  }
}
