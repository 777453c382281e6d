import { int32, record } from '../../common/base/records/records'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import type { ParagraphItem } from '../text/item-contract'
import { isTextRun } from '../text/cursor/content-pos'
import { addText } from '../text/run/run-content'
import { createEquation, type CEquation } from './equation'
import { buildMathObject, CMathObject, registerMathObject } from './objects/math-object'
import { createMathRun } from './text/math-run-props'
import { CMathSlot } from './slot/math-slot'

class GridProps extends record({ columns: int32 }) {}

/** A plain grid of slots. */
export class GridObject extends CMathObject {
  readonly kind = gridKind
  readonly classNumber = 7990
  props: Readonly<GridProps> = new GridProps({ columns: 1 }).share()

  protected fillContent(): void {
    const columns = Math.max(this.props.columns ?? 1, 1)
    const slots = this.arguments
    const rows = Math.ceil(slots.length / columns)
    this.grid.cells = Array.from({ length: rows }, (_, row) => slots.slice(row * columns, (row + 1) * columns))
    this.grid.rowGap = 0.5
    this.grid.columnGap = 1
  }
}

export const gridKind = 1000

registerMathObject(gridKind, 7990, { create: id => new GridObject(id), countSlots: () => 2 })

/** An equation as its text; braces enclose the slots of a grid, one below the other: `x={a+b;2}`. */
export function equationOf(notation: string): CEquation {
  return runWithoutHistory(() => createEquation(new NotationReader(notation).readSlot()))
}

class NotationReader {
  private readonly signs: string[]

  constructor(notation: string) {
    this.signs = Array.from(notation)
  }

  readSlot(): CMathSlot {
    const slot = new CMathSlot()
    let run = createMathRun()
    const items: ParagraphItem[] = [run]
    while (this.signs.length > 0 && !';}'.includes(this.signs[0]!)) {
      const sign = this.signs.shift()!
      if (sign !== '{') {
        addText(run, sign)
        continue
      }
      const slots = [this.readSlot()]
      while (this.signs.shift() === ';') slots.push(this.readSlot())
      run = createMathRun()
      items.push(buildMathObject(gridKind, { slots }), run)
    }
    return slot.fill(items)
  }
}

/** The equation as `equationOf` takes it. */
export function describeEquation(equation: CEquation): string {
  return describeSlot(equation.root)
}

function describeSlot({ content }: CMathSlot): string {
  return content
    .map(item => {
      if (item instanceof CMathObject) return `{${item.arguments.map(describeSlot).join(';')}}`
      return isTextRun(item) ? item.elements.map(element => String.fromCodePoint(element.codePoint ?? 0)).join('') : '?'
    })
    .join('')
}
