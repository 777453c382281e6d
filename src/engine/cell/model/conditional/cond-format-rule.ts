import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { bool, enumeration, int32, list, string } from '../../../common/base/records/records'
import { OneOf } from '../../../common/drawing/format/field-kinds'
import { differentialFormat } from '../../format/format-records'
import {
  CondFormatOperator,
  CondFormatTimePeriod,
  CondFormatType,
  timePeriodFromName,
  timePeriodToName,
} from '../../format/format-names'
import { denseRecord } from '../lines/dense-record'
import { rectangles } from '../rectangle-kinds'
import { CondColorScale } from './color-scale'
import { CondFormulaElement } from './cond-formula'
import { CondValueObject, hasNoValue } from './cond-value-object'
import { CondDataBar } from './data-bar'
import { CondIconSet } from './icon-set'
import { mergeMissing } from './merge-missing'
import { mergeRanges, type RangeList } from './range-list'

export type CondElement = CondColorScale | CondDataBar | CondIconSet | CondFormulaElement

/** Reads and writes the elements of a rule. A type that has no element class of its own is read as a formula. */
class ElementKind extends OneOf<CondElement> {
  override read(stream: BinaryStreamReader): CondElement | undefined {
    const type = stream.readInt32()
    return stream.readNested(() => (this.create(type) ?? new CondFormulaElement()).read(stream))
  }
}

const condElement = new ElementKind()
condElement.register(CondColorScale, CondDataBar, CondIconSet, CondFormulaElement)

/** Time period of a rule about dates. The history format contains its name. */
const timePeriod = enumeration(CondFormatTimePeriod)
timePeriod.write = (stream, period) => stream.writeString(timePeriodToName(period) ?? '')
timePeriod.read = stream => timePeriodFromName(stream.readString())

/** Rule of conditional formatting: its cells, the condition, and the format of matching cells. */
export class CondFormatRule extends denseRecord({
  /** Whether the rule matches numbers above the average. Otherwise it matches those below it. */
  aboveAverage: bool.default(true),
  activePresent: bool.default(false),
  /** Whether the rule matches the smallest numbers instead of the largest. */
  bottom: bool.default(false),
  dxf: differentialFormat,
  equalAverage: bool.default(false),
  operator: enumeration(CondFormatOperator, int32),
  /** Whether `rank` is a percentage of the numbers. Otherwise it is a count. */
  percent: bool.default(false),
  /** Position in the order of evaluation. The rule with the smallest number comes first. */
  priority: int32,
  rank: int32,
  /** Number of standard deviations by which matching numbers must differ from the average. */
  stdDev: int32,
  /** Whether later rules are ignored for cells that this rule matches. */
  stopIfTrue: bool.default(false),
  text: string,
  timePeriod,
  type: enumeration(CondFormatType, int32),
  ruleElements: list(condElement),
  pivot: bool.default(false),
  ranges: rectangles,
  /** Id that stays the same as long as the rule is on its sheet. */
  id: string.notFor('write'),
}) {
  override merge(other: this): this {
    return mergeMissing(CondFormatRule, this, other)
  }

  /** Combines the ranges into one if they can be joined one by one and always form a rectangle. */
  mergeRanges(): void {
    if (this.ranges) this.ranges = mergeRanges(this.ranges)
  }

  get formulas(): readonly string[] {
    return (this.ruleElements ?? []).flatMap(element =>
      element instanceof CondFormulaElement ? (element.Text ?? '') : [],
    )
  }

  with(changes: { readonly id?: string; readonly ranges?: RangeList }): Readonly<this> {
    return Object.assign(this.copy(), changes).share()
  }

  /**
   * Returns the rule with every formula replaced by the result of `change`, including the formulas of thresholds.
   * Returns this same rule if nothing changes.
   */
  mapFormulas(change: (text: string) => string): Readonly<this> {
    const elements = this.ruleElements?.map(element => mapElement(element, change))
    if (!elements || elements.every((element, i) => element === this.ruleElements?.[i])) return this
    return Object.assign(this.copy(), { ruleElements: elements }).share()
  }
}

type Element = Readonly<CondElement>

function mapElement(element: Element, change: (text: string) => string): Element {
  if (element.type === CondFormatType.expression) {
    const { Text = '' } = element
    const next = change(Text)
    return next === Text ? element : new CondFormulaElement({ Text: next })
  }
  const valueObjects = element.valueObjects?.map(object => {
    const { val = '', type } = object
    const next = val === '' || hasNoValue(type) || isNumberText(val) ? val : change(val)
    return next === val ? object : new CondValueObject({ type, val: next, gte: object.gte })
  })
  if (!valueObjects || valueObjects.every((object, i) => object === element.valueObjects?.[i])) return element
  return Object.assign(element.copy(), { valueObjects })
}

export function isNumberText(text: string): boolean {
  return text.trim() !== '' && Number.isFinite(Number(text))
}
