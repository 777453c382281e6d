/*
 * Provides simple math objects for tests, and a short notation for building equations and
 * describing them again. A reader consumes the notation character by character and calls itself
 * for the slots inside braces; its result becomes an equation, or a paragraph in which text and
 * equations alternate. The describing function goes the opposite way, so that a test can compare a
 * paragraph with a string. Loading the module also registers the two object kinds, which the
 * reader relies on because it builds grids by their kind.
 */
import { int32, record } from '../../common/base/records/records'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import type { ParagraphContainer, ParagraphItem } from '../text/item-contract'
import { isTextRun } from '../text/cursor/content-pos'
import { setSelectionContentPos } from '../text/cursor/paragraph-selection'
import { contentPosOf, cursorPlace, type TextPlace } from '../text/cursor/text-walk'
import { moveCursorTo } from '../text/paragraph/content-correction'
import { CParagraph } from '../text/paragraph/paragraph'
import { CTextRun } from '../text/run/text-run'
import { addText } from '../text/run/run-content'
import { CEquation, createEquation } from './equation'
import { arrangementOf, descentOf, type Arrangement } from './objects/arrangement'
import { buildMathObject, CMathObject, registerMathObject } from './objects/math-object'
import { createMathRun } from './text/math-run-props'
import { CMathSlot } from './slot/math-slot'

class GridProps extends record({ columns: int32 }) {}

/** An object whose slots are below each other. */
export class GridObject extends CMathObject {
  /**
   * `gridKind` is declared further down, which works because this initializer runs only when an
   * object is created, after the module has been evaluated.
   */
  readonly kind = gridKind
  readonly classNumber = 7990
  props: Readonly<GridProps> = new GridProps({ columns: 1 }).share()

  protected arrange(): Arrangement {
    const slots = this.arguments
    const width = Math.max(...slots.map(slot => slot.width))
    let bottom = 0
    return arrangementOf(
      width,
      slots.map((slot, i) => {
        // The first slot stands on the baseline of the object, and the top of each further one is
        // 0.5 mm below the bottom of the one before. With an ascent of 3 and a descent of 1 for
        // both slots, the baselines are at 0 and 1 + 0.5 + 3 = 4.5.
        const y = i === 0 ? 0 : bottom + 0.5 + slot.ascent
        bottom = y + descentOf(slot)
        return { slot, x: (width - slot.width) / 2, y }
      }),
    )
  }
}

export const gridKind = 1000

/** An object with a single slot that can be broken across lines. */
export class LongObject extends CMathObject {
  readonly kind = 1001
  readonly classNumber = 7991
  props: Readonly<GridProps> = new GridProps().share()

  override get breakableArgument(): number {
    return 0
  }

  protected arrange(): Arrangement {
    const slot = this.arguments[0]!
    // Leaves 2 mm free on both sides of the slot, so a slot 10 mm wide gives an object 14 mm wide.
    return arrangementOf(slot.width + 4, [{ slot, x: 2, y: 0 }])
  }
}

registerMathObject(1001, 7991, { create: id => new LongObject(id), countSlots: () => 1 })

registerMathObject(gridKind, 7990, { create: id => new GridObject(id), countSlots: () => 2 })

/** Returns an equation with the given text. Braces enclose the slots of a grid, one below the other: `x={a+b;2}`. */
export function equationOf(notation: string): CEquation {
  return runWithoutHistory(() => createEquation(new NotationReader(notation).readSlot()))
}

/**
 * Returns a paragraph with text and, between "$" characters, equations. `|`, `[` and `]` are used as in
 * `textParagraph`.
 */
export function mathParagraph(notation: string, parent?: ParagraphContainer): CParagraph {
  return runWithoutHistory(() => {
    const paragraph = new CParagraph(parent)
    const marks = new Map<string, TextPlace>()
    // Parts with an even index are text and those with an odd index are equations: `a$x$b` gives
    // `a`, `x` and `b`, and a notation that starts with `$` has an empty text part first. All
    // readers share one map of marks, so a selection can start in text and end in an equation.
    const items = notation.split('$').map((part, i) => {
      const slot = new NotationReader(
        part,
        marks,
        i % 2 === 0 ? () => new CTextRun(paragraph) : createMathRun,
      ).readSlot()
      // Text is read into a slot as well, which is only a temporary holder here: its runs are
      // taken out and go straight into the paragraph.
      return i % 2 === 0 ? slot.releaseContent() : [createEquation(slot)]
    })
    paragraph.fill(items.flat())
    // Marks were noted as a run and a position in it. They are converted after `fill`, when the
    // runs have their place in the paragraph.
    const [start, end, cursor] = ['[', ']', '|'].map(mark => marks.get(mark))
    const [from, to] = [start, end].map(place => place && contentPosOf(place))
    if (from && to) setSelectionContentPos(paragraph, from, to)
    // Without `|`, the cursor goes to the end of the selection, so `[ab]` puts it after `b`.
    const place = cursor ?? end
    if (place) moveCursorTo(paragraph, place)
    return paragraph
  })
}

/** Returns the paragraph in the notation of `mathParagraph`, with the cursor. */
export function describeMath(paragraph: CParagraph): string {
  const cursor = cursorPlace(paragraph)
  const describeItem = (item: ParagraphItem): string => {
    if (item instanceof CEquation) return `$${describeItems(item.root.content)}$`
    if (item instanceof CMathObject) return `{${item.arguments.map(slot => describeItems(slot.content)).join(';')}}`
    if (!isTextRun(item)) return `<${item.itemKind}>`
    const signs = item.elements.map(({ codePoint }) =>
      codePoint === undefined ? '¶' : String.fromCodePoint(codePoint),
    )
    // Each element gives exactly one entry in `signs`, even if its character takes two UTF-16
    // units, so the position in the run is also the index for the cursor.
    if (item === cursor?.run) signs.splice(cursor.position, 0, '|')
    return signs.join('')
  }
  const describeItems = (items: readonly ParagraphItem[]): string => items.map(describeItem).join('')
  // Removes the sign for an element without a code point only at the very end; elsewhere it stays
  // visible in the result.
  return describeItems(paragraph.content).replace(/¶$/, '')
}

/**
 * Reads the notation from the front and removes what it has read, so a nested call continues where
 * its caller stopped, and the caller goes on after it.
 */
class NotationReader {
  private readonly signs: string[]
  private readonly marks: Map<string, TextPlace> | undefined
  private readonly createRun: () => CTextRun

  constructor(notation: string, marks?: Map<string, TextPlace>, createRun: () => CTextRun = createMathRun) {
    // Splits by code point, which keeps mathematical letters outside the basic plane whole.
    this.signs = Array.from(notation)
    this.marks = marks
    this.createRun = createRun
  }

  readSlot(): CMathSlot {
    const slot = new CMathSlot()
    let run = this.createRun()
    const items: ParagraphItem[] = [run]
    // Stops in front of `;` or `}` without removing it, as the caller needs it to tell whether
    // another slot follows. Outside braces these characters end the reading too.
    while (this.signs.length > 0 && !';}'.includes(this.signs[0]!)) {
      const sign = this.signs.shift()!
      // Without a map, as in `equationOf`, these three characters are ordinary text. With one,
      // `ab|c` notes position 2 and adds nothing to the run.
      if (this.marks && '|[]'.includes(sign)) {
        this.marks.set(sign, { run, position: run.elements.length })
        continue
      }
      if (sign !== '{') {
        addText(run, sign)
        continue
      }
      const slots = [this.readSlot()]
      // For `{a+b;2}`, the first slot ends at `;`, which is removed here and leads to the second;
      // that one ends at `}`, which is removed and ends the loop. The end of the notation ends it
      // as well.
      while (this.signs.shift() === ';') slots.push(this.readSlot())
      // A new run follows each object, even if it stays empty, so text and marks behind the object
      // don't end up in the run before it.
      run = this.createRun()
      items.push(buildMathObject(gridKind, { slots }), run)
    }
    return slot.fill(items)
  }
}
