import type { CDrawingTheme } from '../../common/drawing/format/theme'
import { ScriptObject } from '../../common/scripting/script-object'
import { c_oZylCfvoType, CondFormatIconSet, CondFormatType } from '../format/format-names'
import { changeCondFormatRule, findCondFormatRule } from '../model/conditional/cond-format-list'
import type { CondElement, CondFormatRule } from '../model/conditional/cond-format-rule'
import type { CondFormulaElement } from '../model/conditional/cond-formula'
import { CondDataBar, DataBarAxisPosition, DataBarDirection } from '../model/conditional/data-bar'
import { CondIconSet, evenThresholds, iconCount } from '../model/conditional/icon-set'
import type { Worksheet } from '../model/worksheet'
import { ApiColor } from './color'
import { axisNames, directionNames, iconSetNamed, nameIn, nameOfIconSet } from './condition-names'
import type { HeldCells } from './held-cells'
import { ApiIconCriterion } from './icon-criterion'
import { change } from './script-change'
import { positionOf } from './script-values'
import { ApiThreshold } from './threshold'

/** Part of a rule that shows numbers as bars, colours or icons. */
type CondScale = Exclude<CondElement, CondFormulaElement>

/** A rule of conditional formats, with what scripts can read and change if it shows bars, colours or icons. */
export abstract class ApiScaleCondition extends ScriptObject {
  readonly id: string
  protected cells: HeldCells

  constructor(cells: HeldCells, id: string) {
    super()
    this.cells = cells
    this.id = id
  }

  get sheet(): Worksheet {
    return this.cells.sheet
  }

  /** The current rule, or undefined if it was removed. */
  get rule(): Readonly<CondFormatRule> | undefined {
    return findCondFormatRule(this.cells.sheet, this.id)
  }

  change(step: (rule: CondFormatRule) => void): boolean {
    const { rule, id, sheet } = this
    if (!rule) return false
    const next = rule.copy()
    step(next)
    next.share()
    return change(sheet, [...(rule.ranges ?? []), ...(next.ranges ?? [])], ['formatCells'], false, () =>
      changeCondFormatRule(sheet, id, next),
    )
  }

  get theme(): Readonly<CDrawingTheme> {
    return this.cells.sheet.workbook.theme
  }

  get scale(): Readonly<CondScale> | undefined {
    return this.rule?.ruleElements?.find(element => element.type !== CondFormatType.expression)
  }

  changeScale(step: (scale: CondScale) => void): void {
    this.change(rule => {
      rule.ruleElements = rule.ruleElements?.map(element => {
        if (element.type === CondFormatType.expression) return element
        const next = element.copy()
        step(next)
        return next
      })
    })
  }

  /**
   * Returns a threshold of a data bar, colour scale or icon set. `position` counts from 1. A data bar has two, for the
   * shortest and the longest bar.
   */
  GetThreshold(position: unknown): ApiThreshold | null {
    const index = (positionOf(position) ?? 0) - 1
    return this.scale?.valueObjects?.[index] ? new ApiThreshold(this, index) : null
  }

  private get bar(): Readonly<CondDataBar> | undefined {
    return this.rule?.ruleElements?.find(element => element instanceof CondDataBar)
  }

  /** Returns the colour of the data bars, or null if there are none. */
  GetColor(): ApiColor | null {
    const { color } = this.bar ?? {}
    return color ? new ApiColor(color, this.theme) : null
  }

  SetColor(newColor: unknown): void {
    if (!(newColor instanceof ApiColor) || !this.bar) return
    this.changeScale(bar => {
      if (bar instanceof CondDataBar) bar.color = newColor.color
    })
  }

  GetAxisPosition(): string | null {
    const { bar } = this
    return bar ? nameIn(axisNames, bar.axisPosition ?? DataBarAxisPosition.automatic) : null
  }

  GetDirection(): string | null {
    const { bar } = this
    return bar ? nameIn(directionNames, bar.direction ?? DataBarDirection.context) : null
  }

  get icons(): Readonly<CondIconSet> | undefined {
    return this.rule?.ruleElements?.find(element => element instanceof CondIconSet)
  }

  changeIcons(step: (icons: CondIconSet) => void): void {
    this.changeScale(icons => {
      if (icons instanceof CondIconSet) step(icons)
    })
  }

  /** Returns the name of the icon set, such as "xl3Arrows", or null if the rule has no icons. */
  GetIconSet(): string | null {
    const { icons } = this
    return icons ? nameOfIconSet(icons.iconSet ?? CondFormatIconSet['3TrafficLights1']) : null
  }

  /** Replaces the icons. If the new set has a different number of icons, it gets new thresholds, too. */
  SetIconSet(name: unknown): void {
    const iconSet = iconSetNamed(name)
    if (iconSet === undefined || !this.icons) return
    const count = iconCount(iconSet)
    this.changeIcons(icons => {
      if (icons.valueObjects?.length !== count) icons.valueObjects = evenThresholds(count)
      Object.assign(icons, { iconSet, customIcons: undefined })
    })
  }

  /**
   * Changes the thresholds of an icon set to percentiles, or to numbers if `arePercentiles` is false. Thresholds
   * without a value get a default one.
   */
  SetPercentileValues(arePercentiles: unknown): false | undefined {
    const { icons } = this
    if (typeof arePercentiles !== 'boolean' || !icons) return false
    const { percentile, num } = c_oZylCfvoType
    this.changeIcons(next => {
      const last = (next.valueObjects?.length ?? 0) - 1
      next.valueObjects = next.valueObjects?.map((threshold, i) => {
        const usual = arePercentiles ? String(Math.round((i / last) * 100)) : '0'
        return Object.assign(threshold.copy(), {
          type: arePercentiles ? percentile : num,
          val: threshold.val || usual,
        })
      })
    })
    return undefined
  }

  /** Returns a threshold of the icon set. `position` counts from 1. */
  GetIconCriterion(position: unknown): ApiIconCriterion | null {
    const index = (positionOf(position) ?? 0) - 1
    return this.icons?.valueObjects?.[index] ? new ApiIconCriterion(this, index) : null
  }
}
