import type { CRunElement } from './run-element'
import type { CTextRun } from './text-run'

/** An element of an equation, with its size in mm. */
interface MathElement extends CRunElement {
  readonly ascent: number
  readonly height: number
  /** An ampersand at which the lines of an equation array are aligned. */
  readonly isAlignmentPoint?: boolean
}

/** Where the lines of an equation array are aligned, while one line is measured. */
interface AlignmentState {
  /** The widths before and behind each point. */
  readonly points: { before: number; behind: number | undefined }[]
  /** The next ampersand ends a point. */
  isOpen: boolean
  addWidth(width: number): void
}

interface MathRunSize {
  readonly width: number
  readonly ascent: number
  readonly height: number
}

function isMathElement(element: CRunElement): element is MathElement {
  return 'ascent' in element && 'height' in element
}

/** The size of a run in an equation; in an equation array, it also tells the array where it is aligned. */
export function measureMathRun({ elements }: CTextRun, alignment?: AlignmentState): MathRunSize {
  let width = 0
  let ascent = 0
  let descent = 0
  for (const element of elements) {
    width += element.width
    if (!isMathElement(element)) continue
    ascent = Math.max(ascent, element.ascent)
    descent = Math.max(descent, element.height - element.ascent)
    if (!alignment) continue
    if (!element.isAlignmentPoint) {
      alignment.addWidth(element.width)
      continue
    }
    const last = alignment.points.at(-1)
    if (!alignment.isOpen || !last) alignment.points.push({ before: 0, behind: undefined })
    else last.behind = 0
    alignment.isOpen = !alignment.isOpen
  }
  return { width, ascent, height: ascent + descent }
}

/** The index of the marker element at an end of the run, or at the cursor or in the selection; undefined when there is none. */
export function findMathRunMarker(
  run: CTextRun,
  where: 'start' | 'end' | 'cursor',
  isMarker: (element: CRunElement) => boolean,
): number | undefined {
  const { elements } = run
  const found = (index: number): number | undefined => {
    const element = elements[index]
    return element && isMarker(element) ? index : undefined
  }
  if (where === 'start') return found(0)
  if (where === 'end') return found(elements.length - 1)
  const [start, end] = run.isSelected ? run.getSelectedRange() : [run.cursor, run.cursor]
  if (start === end) return found(start) ?? found(start - 1)
  return end - start === 1 ? found(start) : undefined
}
