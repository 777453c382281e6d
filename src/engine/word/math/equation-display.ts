import { elementBefore, elementBehind, neighbourRun, type TextPlace } from '../text/cursor/text-walk'
import { BreakKind, RunElementKind, type Direction } from '../text/item-contract'
import { addItem, addText, removeItems } from '../text/run/run-content'
import { CRunBreak } from '../text/run/simple-elements'
import type { CTextRun } from '../text/run/text-run'
import type { CEquation } from './equation'

/** An equation shares its line with other text, between blanks, or stands in a line of its own, between line breaks. */
export function setEquationInline(equation: CEquation, isInline: boolean): void {
  if (isInline === equation.isInline) return
  const [before, behind] = [neighbourRun(equation, -1), neighbourRun(equation, 1)]
  if (behind) part(behind, 1, isInline)
  if (before) part(before, -1, isInline)
}

/** The sign that parted the text from the equation goes, and the other one comes where something stands beside it. */
function part(run: CTextRun, direction: Direction, isInline: boolean): void {
  const place = (): TextPlace => ({ run, position: direction > 0 ? 0 : run.elements.length })
  const neighbour = () => {
    const found = direction > 0 ? elementBehind(place()) : elementBefore(place())
    // What belongs to another equation is not beside this one.
    return found?.run.math || found?.element.kind === RunElementKind.ParagraphEnd ? undefined : found
  }
  const obsolete = isInline ? RunElementKind.Break : RunElementKind.Space
  const first = neighbour()
  if (first?.element.kind === obsolete) removeItems(first.run, first.position, 1)
  const next = neighbour()
  if (!next || next.element.kind === (isInline ? RunElementKind.Space : RunElementKind.Break)) return
  const position = direction > 0 ? 0 : run.lastPosition
  if (isInline) addText(run, ' ', position)
  else addItem(run, position, new CRunBreak(BreakKind.Line))
}
