import { ScriptObject } from '../../common/scripting/script-object'
import { choiceOf } from '../../word/api/api-object'
import { isNumberText } from '../model/conditional/cond-format-rule'
import { type CondValueObject, hasNoValue } from '../model/conditional/cond-value-object'
import { nameIn, valueTypeNames } from './condition-names'
import { formulaError, formulaOf } from './condition-rules'
import type { ApiScaleCondition } from './scale-condition'
import { reportModelError } from './script-change'

/** Threshold of a data bar, colour scale or icon set. It is looked up again for each call. */
export class ApiThreshold extends ScriptObject {
  protected readonly condition: ApiScaleCondition
  protected readonly index: number

  constructor(condition: ApiScaleCondition, index: number) {
    super()
    this.condition = condition
    this.index = index
  }

  private get threshold(): Readonly<CondValueObject> | undefined {
    return this.condition.scale?.valueObjects?.[this.index]
  }

  private change(changes: Partial<CondValueObject>): void {
    const { condition, index } = this
    condition.changeScale(scale => {
      const { valueObjects = [] } = scale
      const threshold = valueObjects[index]
      if (threshold) scale.valueObjects = valueObjects.with(index, Object.assign(threshold.copy(), changes))
    })
  }

  GetType(): string | null {
    const { threshold } = this
    return threshold ? nameIn(valueTypeNames, threshold.type) : null
  }

  /** Sets the type. A threshold that had no value before begins with 0. */
  SetType(name: unknown): void {
    const type = choiceOf(valueTypeNames, name)
    if (type !== undefined) this.change({ type, val: hasNoValue(type) ? undefined : this.threshold?.val || '0' })
  }

  /** Returns the number or the formula without "=". Returns null for the minimum and maximum. */
  GetValue(): number | string | null {
    const { val } = this.threshold ?? {}
    return val === undefined ? null : isNumberText(val) ? Number(val) : val
  }

  /** Sets the number or formula. The minimum and maximum have none, so their type has to be changed before. */
  SetValue(newValue: unknown): void {
    const { condition, threshold } = this
    const error = formulaError(condition.sheet, newValue)
    if (error !== undefined) return reportModelError(error)
    const { Text: val } = formulaOf(newValue) ?? {}
    if (val && threshold && !hasNoValue(threshold.type)) this.change({ val })
  }
}
