import type { CRunElement } from './run-element'
import type { CTextRun } from './text-run'

/** Element of an equation. Sizes are in mm. */
interface MathElement extends CRunElement {
  readonly ascent: number
  readonly height: number
  /** Whether the element is an ampersand at which the lines of an equation array are aligned. */
  readonly isAlignmentPoint?: boolean
}

/** Alignment points of one line in an equation array, collected while the line is measured. */
interface AlignmentState {
  /** Widths before and after each alignment point. */
  readonly points: { before: number; behind: number | undefined }[]
  /** Whether the next ampersand completes the last point instead of beginning a new one. */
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

/**
 * Returns the size of a run in an equation, in mm. In an equation array, also adds the run's alignment points to
 * `alignment`.
 */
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

/**
 * Returns the index of the element that passes `isMarker` at one end of the run, beside the cursor, or as the only
 * selected element. Undefined if there is none.
 */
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
