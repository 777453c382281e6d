import { BulletType } from '../../common/base/constants/drawing-codes'
import { compiledProps } from '../text/paragraph/compiled-props'
import type { CParagraph } from '../text/paragraph/paragraph'
import type { TextSurroundings } from '../text/paragraph/text-surroundings'
import { getBulletInfo, type BulletInfo } from '../text/props/bullet-info'
import type { CBlockContainer } from './block-container'
import { paragraphsOf } from './container-selection'

interface CountedParagraph {
  /** Numbers of the paragraph, or undefined if it has none. */
  readonly numbers: readonly number[] | undefined
  // Values that the number depends on
  readonly pr: CParagraph['pr']
  readonly isEmpty: boolean
}

/**
 * Numbers the paragraphs of a text that has bullets but no lists, such as one on a slide. Successive paragraphs with
 * the same kind of bullet continue the numbering.
 */
export class BulletNumbers {
  private counted: ReadonlyMap<CParagraph, CountedParagraph> = new Map()
  private surroundings: TextSurroundings | undefined = undefined
  private isOutdated = true

  /** Called when paragraphs were added or removed. */
  forget(): void {
    this.isOutdated = true
  }

  /** Called when a paragraph has changed, perhaps in a way that affects the numbers. */
  notice(paragraph: CParagraph): void {
    const known = this.counted.get(paragraph)
    if (known?.pr !== paragraph.pr || known.isEmpty !== paragraph.isEmpty()) this.forget()
  }

  getNumbers(container: CBlockContainer, paragraph: CParagraph): readonly number[] | undefined {
    this.update(container)
    return this.counted.get(paragraph)?.numbers
  }

  /** Counts again after a change. Paragraphs with a new number are marked for layout. */
  update(container: CBlockContainer): void {
    const { surroundings } = container
    if (!this.isOutdated && surroundings === this.surroundings) return
    this.surroundings = surroundings
    this.isOutdated = false
    const before = this.counted
    this.counted = countBullets(paragraphsOf(container))
    for (const [paragraph, { numbers }] of this.counted) {
      const known = before.get(paragraph)
      if (known && known.numbers?.[0] !== numbers?.[0]) paragraph.onContentChanged()
    }
  }
}

function countBullets(paragraphs: readonly CParagraph[]): ReadonlyMap<CParagraph, CountedParagraph> {
  const counted = new Map<CParagraph, CountedParagraph>()
  /** Last paragraph of each level whose number can be continued. */
  const last: ({ readonly bullet: BulletInfo; readonly number: number } | undefined)[] = []
  for (const paragraph of paragraphs) {
    const { pr } = paragraph
    const { Lvl: level = 0 } = pr
    const isEmpty = paragraph.isEmpty()
    const bullet = getBulletInfo(compiledProps(paragraph).ParaPr)
    let number: number | undefined
    // An empty paragraph shows no bullet, and the numbering continues after it.
    if (!isEmpty) {
      last.length = Math.min(last.length, level + 1)
      const above = last[level]
      if (bullet.type === BulletType.number) {
        const continues = above?.bullet.scheme === bullet.scheme && above?.bullet.start === bullet.start
        number = above && continues ? above.number + 1 : (bullet.start ?? 1)
      }
      last[level] = number === undefined ? undefined : { bullet, number }
    }
    counted.set(paragraph, { numbers: number === undefined ? undefined : [number], pr, isEmpty })
  }
  return counted
}
