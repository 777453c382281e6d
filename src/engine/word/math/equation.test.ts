import { beforeAll, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { cursorPoint } from '../text/cursor/cursor-point'
import { moveCursorLeft, moveCursorRight } from '../text/cursor/cursor-moves'
import { hitTest } from '../text/cursor/hit-test'
import { getContentPos } from '../text/cursor/paragraph-selection'
import { isTextRun } from '../text/cursor/content-pos'
import { placeAt } from '../text/cursor/text-walk'
import { layOut, type TestPage } from '../text/layout/layout.test-model'
import { moveCursorTo } from '../text/paragraph/content-correction'
import type { CParagraph } from '../text/paragraph/paragraph'
import { insertContentItems, runsOf } from '../text/paragraph/paragraph-content'
import { textParagraph } from '../text/paragraph/paragraph.test-model'
import type { CRunElement } from '../text/run/run-element'
import type { CEquation } from './equation'
import { equationOf } from './math.test-model'
import { CMathSlot } from './slot/math-slot'
import { CMathElement } from './text/math-elements'

beforeAll(() => installTestFonts('gg'))

/** A paragraph with text before and behind an equation. */
function paragraphWith(equation: CEquation, before = '', behind = '', page: TestPage = {}): CParagraph {
  const paragraph = textParagraph(`${before}/${behind}`)
  insertContentItems(paragraph, 1, [equation])
  return layOut(paragraph, page)
}

function elementsIn(equation: CEquation): readonly CMathElement[] {
  return [...runsOf(equation)].flatMap(({ elements }) => elements.filter(element => element instanceof CMathElement))
}

test('signs keep the room from their neighbours that the published tables give them', () => {
  const equation = equationOf('x=-b+2,c')
  paragraphWith(equation)
  const em = (10 * 25.4) / 72
  const gaps = elementsIn(equation).flatMap(({ leftGap, rightGap }) => [leftGap, rightGap])
  const wanted = [0, 0, 5, 5, 0, 0, 0, 0, 4, 4, 0, 0, 0, 3, 0, 0]
  gaps.forEach((gap, i) => expect(gap).toBeCloseTo((wanted[i]! * em) / 18, 1.69))
})

test('the cursor reaches every place of an equation, there and back, and a tap where it stands finds it again', () => {
  const equation = equationOf('a+{b;{cd;}e}=f')
  const paragraph = paragraphWith(equation, 'x', 'y')
  const runs = [...runsOf(paragraph)]
  const visit = (move: (paragraph: CParagraph) => boolean): readonly string[] => {
    const places: string[] = []
    do {
      const { run, position } = placeAt(paragraph, getContentPos(paragraph))!
      places.push(`${runs.indexOf(run)}:${position}`)
    } while (move(paragraph))
    return places
  }
  moveCursorTo(paragraph, { run: runs[0]!, position: 0 })
  const visited = visit(moveCursorRight)
  expect(visited.join(' ')).toBe('0:0 0:1 1:0 1:1 1:2 2:0 2:1 3:0 4:0 4:1 4:2 5:0 6:0 6:1 7:0 7:1 7:2 8:0 8:1')
  expect(visit(moveCursorLeft)).toEqual(visited.toReversed())

  const slots = runs.slice(1, 8).flatMap(({ parent }) => (parent instanceof CMathSlot ? [parent] : []))
  for (const slot of new Set(slots)) {
    const run = slot.content.findLast(isTextRun)!
    const { x } = cursorPoint(paragraph, { run, position: run.elements.length })!
    const baseline = paragraph.pages[0]!.y + paragraph.lines[0]!.baseline + slot.y
    const hit = hitTest(paragraph, slot.isEmpty() ? x + 0.1 : x - 0.1, baseline - slot.ascent / 2, 0)
    expect(hit?.run?.parent).toBe(slot)
  }
})

test.each([40, 55, 80, 120, 200])('a long equation breaks before its operators in lines of %i mm', width => {
  const equation = equationOf('f(x)=ax+bx+cx+dx+ex−fx−gx+hx+ix+jx+kx−lx+{m;n}+px+qx+rx')
  const paragraph = paragraphWith(equation, '', '', { width })
  const pieces = equation.lineRun.elements
  const textOf = (piece: CRunElement): string =>
    elementsIn(equation)
      .filter(element => element.piece === piece)
      .map(({ codePoint }) => String.fromCodePoint(codePoint ?? 0))
      .join('')
  expect(pieces.map(textOf).join('')).toBe('f(x)=ax+bx+cx+dx+ex−fx−gx+hx+ix+jx+kx−lx+mn+px+qx+rx')
  expect(pieces.slice(1).every(piece => /^[=+−]/.test(textOf(piece)))).toBe(true)
  const sum = pieces.reduce((total, piece) => total + piece.width, 0)
  expect(sum).toBeCloseTo(equation.root.width, 6)
  const lines = paragraph.lines.map(({ ranges: [range] }) => range!)
  expect(lines.every(range => range.width <= width + 0.01 && range.visibleX >= range.x)).toBe(true)
})
