import { elementBefore, elementBehind, neighbourRun, type TextPlace } from '../text/cursor/text-walk'
import { BreakKind, RunElementKind, type Direction } from '../text/item-contract'
import { addItem, addText, removeItems } from '../text/run/run-content'
import { CRunBreak } from '../text/run/simple-elements'
import type { CTextRun } from '../text/run/text-run'
import type { CEquation } from './equation'

/** Places an equation in a line with other text, between spaces, or on its own line, between line breaks. */
export function setEquationInline(equation: CEquation, isInline: boolean): void {
  if (isInline === equation.isInline) return
  const [before, behind] = [neighbourRun(equation, -1), neighbourRun(equation, 1)]
  if (behind) replaceSeparator(behind, 1, isInline)
  if (before) replaceSeparator(before, -1, isInline)
}

/**
 * Replaces the space between an equation and the text beside it with a line break, or the line break with a space.
 * Without text, only a space is inserted behind the equation, because an equation alone has its own line.
 */
function replaceSeparator(run: CTextRun, direction: Direction, isInline: boolean): void {
  const place = (): TextPlace => ({ run, position: direction > 0 ? 0 : run.elements.length })
  const neighbour = () => {
    const found = direction > 0 ? elementBehind(place()) : elementBefore(place())
    // The content of another equation does not count as text beside this one.
    return found?.run.math || found?.element.kind === RunElementKind.ParagraphEnd ? undefined : found
  }
  const obsolete = isInline ? RunElementKind.Break : RunElementKind.Space
  const first = neighbour()
  if (first?.element.kind === obsolete) removeItems(first.run, first.position, 1)
  const next = neighbour()
  const needsSpace = isInline && direction > 0
  if (next ? next.element.kind === (isInline ? RunElementKind.Space : RunElementKind.Break) : !needsSpace) return
  const position = direction > 0 ? 0 : run.lastPosition
  if (isInline) addText(run, ' ', position)
  else addItem(run, position, new CRunBreak(BreakKind.Line))
}
