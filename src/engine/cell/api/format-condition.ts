import type { CDrawingTheme } from '../../common/drawing/format/theme'
import { ScriptObject } from '../../common/scripting/script-object'
import { choiceOf } from '../../word/api/api-object'
import { CellBorder } from '../format/cell-border'
import { CellFont } from '../format/cell-font'
import { CellFormat } from '../format/cell-format'
import { c_oZylCfvoType, CondFormatType } from '../format/format-names'
import { wholeSheet } from '../model/cell-rectangle'
import { changeCondFormatRule, findCondFormatRule } from '../model/conditional/cond-format-list'
import type { CondFormatRule } from '../model/conditional/cond-format-rule'
import { CondDataBar, DataBarAxisPosition, DataBarDirection } from '../model/conditional/data-bar'
import { CondIconSet } from '../model/conditional/icon-set'
import { putSide } from './border-names'
import {
  axisNames,
  directionNames,
  nameIn,
  operatorNames,
  periodNames,
  textOperatorNames,
  typeNames,
} from './condition-names'
import { asksForText, modifyRule, setRuleRanges, setRuleText } from './condition-rules'
import { ApiFont, type FontOwner } from './font'
import { HeldCells } from './held-cells'
import { ApiIconCriterion } from './icon-criterion'
import { change, reportApiError } from './script-change'
import { placeOf } from './script-values'

/** A rule of conditional formats, of any type. Properties that its type doesn't have are null. */
export class ApiFormatCondition extends ScriptObject implements FontOwner {
  readonly isDifferential = true
  readonly id: string
  private cells: HeldCells

  constructor(cells: HeldCells, id: string) {
    super()
    this.cells = cells
    this.id = id
  }

  /** The current rule, or undefined if it was removed. */
  private get rule(): Readonly<CondFormatRule> | undefined {
    return findCondFormatRule(this.cells.sheet, this.id)
  }

  private change(step: (rule: CondFormatRule) => void): boolean {
    const { rule, id } = this
    const { sheet } = this.cells
    if (!rule) return false
    const next = rule.copy()
    step(next)
    next.share()
    return change(sheet, [...(rule.ranges ?? []), ...(next.ranges ?? [])], ['formatCells'], false, () =>
      changeCondFormatRule(sheet, id, next),
    )
  }

  private changeLooks(step: (looks: CellFormat) => void): void {
    this.change(rule => {
      const looks = rule.dxf?.copy() ?? new CellFormat()
      step(looks)
      rule.dxf = looks
    })
  }

  /** Returns the name of the rule's type, which is the same for all text conditions. */
  GetType(): string | null {
    const { rule } = this
    return rule ? nameIn(typeNames, asksForText(rule.type) ? CondFormatType.containsText : rule.type) : null
  }

  GetOperator(): string {
    return nameIn(operatorNames, this.rule?.operator)
  }

  GetTextOperator(): string | null | undefined {
    const { rule } = this
    if (!rule) return null
    if (asksForText(rule.type)) return nameIn(textOperatorNames, rule.operator) || null
    reportApiError('Type must be one of the text-based types: containsText, notContainsText, beginsWith, endsWith')
    return undefined
  }

  GetDateOperator(): string | null {
    const { rule } = this
    return rule?.type === CondFormatType.timePeriod ? nameIn(periodNames, rule.timePeriod) : null
  }

  SetDateOperator(name: unknown): void {
    const timePeriod = choiceOf(periodNames, name)
    if (timePeriod !== undefined) this.change(rule => void (rule.timePeriod = timePeriod))
  }

  /** Changes the type, the operator and up to two formulas. An invalid argument leaves the present value unchanged. */
  Modify(type?: unknown, operator?: unknown, ...formulas: readonly unknown[]): ApiFormatCondition | null {
    const [typeCode, operatorCode] = [choiceOf(typeNames, type), choiceOf(operatorNames, operator)]
    return this.change(rule => modifyRule(rule, typeCode, operatorCode, formulas.slice(0, 2))) ? this : null
  }

  SetText(text: unknown): void {
    if (typeof text === 'string') this.change(rule => setRuleText(rule, text))
  }

  // Cells of the rule

  GetAppliesTo(): HeldCells | null {
    const { ranges = [] } = this.rule ?? {}
    return ranges.length > 0 ? this.cells.worksheet.rangeOf(ranges) : null
  }

  ModifyAppliesToRange(given: unknown): void {
    if (!(given instanceof HeldCells) || given.sheet !== this.cells.sheet) return
    if (this.change(rule => setRuleRanges(rule, given.areas))) this.cells = given
  }

  /**
   * Changes the cells of the rule to the pivot table at the active cell ("xlFieldsScope") or to the whole sheet
   * ("xlDataFieldScope").
   */
  SetScopeType(scope: unknown): void {
    const { sheet } = this.cells
    const { row, column } = sheet.selection.activeCell
    const table = scope === 'xlFieldsScope' ? sheet.getPivotTableAt(row, column)?.location?.ref : undefined
    if (scope === 'xlFieldsScope' && !table) return
    this.change(rule => {
      rule.pivot = table !== undefined
      const cells = scope === 'xlDataFieldScope' ? wholeSheet : table
      if (cells) setRuleRanges(rule, [cells])
    })
  }

  // Appearance

  SetBorders(side: unknown, style: unknown, color?: unknown): void {
    this.changeLooks(looks => {
      const border = looks.border?.copy() ?? new CellBorder()
      putSide(border, side, style, color)
      looks.border = border
    })
  }

  GetFont(): ApiFont {
    return new ApiFont(this)
  }

  get theme(): Readonly<CDrawingTheme> {
    return this.cells.sheet.workbook.theme
  }

  get fonts(): readonly Readonly<CellFont>[] {
    const { font } = this.rule?.dxf ?? {}
    return font ? [font] : []
  }

  changeFonts(changeFont: (font: CellFont) => void): void {
    this.changeLooks(looks => {
      const font = looks.font?.copy() ?? new CellFont()
      changeFont(font)
      looks.font = font
    })
  }

  // Data bars and icons

  private get bar(): Readonly<CondDataBar> | undefined {
    return this.rule?.ruleElements?.find(element => element instanceof CondDataBar)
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
    this.change(rule => {
      rule.ruleElements = rule.ruleElements?.map(element => {
        if (!(element instanceof CondIconSet)) return element
        const next = element.copy()
        step(next)
        return next
      })
    })
  }

  /**
   * Changes the thresholds of an icon set to percentiles or, if false, to numbers. Thresholds without a value get a
   * default one.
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

  /** Returns a threshold of the icon set. `place` counts from 1. */
  GetIconCriterion(place: unknown): ApiIconCriterion | null {
    const index = (placeOf(place) ?? 0) - 1
    return this.icons?.valueObjects?.[index] ? new ApiIconCriterion(this, index) : null
  }
}
