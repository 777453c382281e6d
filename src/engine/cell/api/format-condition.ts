import { choiceOf } from '../../word/api/api-object'
import { CellBorder } from '../format/cell-border'
import { CellFont } from '../format/cell-font'
import { CellFormat } from '../format/cell-format'
import { CondFormatType } from '../format/format-names'
import { wholeSheet } from '../model/cell-rectangle'
import { putSide } from './border-names'
import { nameIn, operatorNames, periodNames, textOperatorNames, typeNames } from './condition-names'
import { asksForText, formulaError, modifyRule, setRuleRanges, setRuleText } from './condition-rules'
import { conditionSettings } from './condition-settings'
import { ApiFont, type FontOwner } from './font'
import { HeldCells } from './held-cells'
import { ApiScaleCondition } from './scale-condition'
import { reportApiError, reportModelError } from './script-change'

/**
 * A rule of conditional formats, of any type. Most getters return null if the type of the rule doesn't have the
 * property. There are also a getter and a setter for each entry of `conditionSettings`, such as `GetRank` and
 * `SetRank`.
 */
export class ApiFormatCondition extends ApiScaleCondition implements FontOwner {
  readonly isDifferential = true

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

  /**
   * Changes the type, the operator and up to two formulas. An unknown name leaves the current value unchanged. A wrong
   * formula is reported, and the rule stays as it is.
   */
  Modify(type?: unknown, operator?: unknown, ...formulas: readonly unknown[]): ApiFormatCondition | null {
    for (const formula of formulas.slice(0, 2)) {
      const error = formulaError(this.sheet, formula)
      if (error === undefined) continue
      reportModelError(error)
      return null
    }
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

  ModifyAppliesToRange(range: unknown): void {
    if (!(range instanceof HeldCells) || range.sheet !== this.cells.sheet) return
    if (this.change(rule => setRuleRanges(rule, range.areas))) this.cells = range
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
}

for (const [name, { type, get, set }] of Object.entries(conditionSettings)) {
  Object.defineProperties(ApiFormatCondition.prototype, {
    [`Get${name}`]: {
      value(this: ApiFormatCondition): unknown {
        const { rule } = this
        return rule?.type === type ? get(rule) : null
      },
    },
    [`Set${name}`]: {
      value(this: ApiFormatCondition, newValue: unknown): void {
        if (this.rule?.type === type) this.change(rule => set(rule, newValue))
      },
    },
  })
}
