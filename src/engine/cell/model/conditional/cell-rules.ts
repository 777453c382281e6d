/** Combined effect of all conditional formats of a sheet on a cell. */
import type { CellFormat } from '../../format/cell-format'
import { CondFormatType } from '../../format/format-names'
import { SerialDate } from '../../format/numbers/serial-date'
import { operandOfCell } from '../../formula/cell-reading'
import { registerFormulaSeams } from '../../formula/formula-seams'
import { type CellRectangle, packCell } from '../cell-rectangle'
import { registerFormatSource } from '../formatting-layers/format-sources'
import { registerStructureFollower } from '../structure/structure-followers'
import type { Worksheet } from '../worksheet'
import type { CondFormatRule } from './cond-format-rule'
import { condFormats, drainDirtyRules } from './cond-format-store'
import { followCells } from './rule-followers'
import type { BarMark, IconMark } from './rule-marks'
import { RuleEvaluation } from './rule-match'

/** Data bar or icon that a rule adds to a cell. */
interface RuleMark {
  readonly priority: number
  readonly bar: BarMark | undefined
  readonly icon: IconMark | undefined
  /** Whether the number in the cell is displayed too. */
  readonly showsValue: boolean
}

interface CellRules {
  /** Formats of the matching rules, ordered by priority. */
  readonly formats: ReadonlyMap<RuleEvaluation, Readonly<CellFormat>>
  readonly marks: readonly RuleMark[]
}

const noRules: CellRules = { formats: new Map(), marks: [] }
/** Priority of rules without one, which come last. */
const lastPriority = 0x7fffffff
/** Number of cached results at which the cache is cleared. It is more than a screen shows. */
const mostResults = 20_000

const priorityOf = ({ priority = lastPriority }: Readonly<CondFormatRule>): number => priority

class SheetRules {
  private readonly sheet: Worksheet
  private rules: readonly Readonly<CondFormatRule>[] = []
  private evaluations: readonly RuleEvaluation[] = []
  private readonly results = new Map<number, CellRules>()
  /** Date for which rules about dates were evaluated, as a serial number. */
  private day = SerialDate.today().toSerial()
  private lastKey = -1
  private lastResult = noRules

  constructor(sheet: Worksheet) {
    this.sheet = sheet
  }

  /** Rules of the sheet, ordered by priority. */
  get all(): readonly RuleEvaluation[] {
    const { conditionalFormats } = this.sheet
    if (this.rules !== conditionalFormats) {
      const known = new Map(this.evaluations.map(evaluation => [evaluation.rule, evaluation]))
      this.rules = conditionalFormats
      this.evaluations = conditionalFormats
        .map(rule => known.get(rule) ?? new RuleEvaluation(this.sheet, rule))
        .sort((one, other) => priorityOf(one.rule) - priorityOf(other.rule))
      this.forgetResults()
    }
    return this.evaluations
  }

  at(row: number, column: number): CellRules {
    const { all } = this
    // The formats of a cell are requested separately for each rule, so the last result is remembered.
    const key = packCell(row, column)
    if (key === this.lastKey) return this.lastResult
    let result = this.results.get(key)
    if (!result) {
      if (this.results.size >= mostResults) this.results.clear()
      this.results.set(key, (result = this.evaluate(all, row, column)))
    }
    this.lastKey = key
    return (this.lastResult = result)
  }

  private evaluate(evaluations: readonly RuleEvaluation[], row: number, column: number): CellRules {
    const covering = evaluations.filter(evaluation => evaluation.covers(row, column))
    if (covering.length === 0) return noRules
    const value = this.sheet.visitCell(row, column, operandOfCell)
    const formats = new Map<RuleEvaluation, Readonly<CellFormat>>()
    const marks: RuleMark[] = []
    for (const evaluation of covering) {
      const { rule } = evaluation
      const result = evaluation.resultFor(value, row, column)
      if (!result) continue
      const { format, bar, icon, showsValue = true } = result
      if (format) formats.set(evaluation, format)
      if (bar ?? icon) marks.push({ priority: priorityOf(rule), bar, icon, showsValue })
      if (rule.stopIfTrue) break
    }
    return { formats, marks }
  }

  private forgetResults(): void {
    this.results.clear()
    this.lastKey = -1
  }

  /** Discards all results. Must be called when cells have moved. */
  reset(): void {
    for (const evaluation of this.evaluations) evaluation.reset()
    this.forgetResults()
  }

  /**
   * Discards the results that depend on the changed cells. Returns the cells whose appearance may have changed although
   * their own values are the same.
   */
  valuesChanged(changed: readonly CellRectangle[]): readonly CellRectangle[] {
    const dirty = drainDirtyRules(this.sheet)
    const today = SerialDate.today().toSerial()
    const isNewDay = this.day !== today
    this.day = today
    const cells: CellRectangle[] = []
    for (const evaluation of this.evaluations) {
      const { rule, isJoint } = evaluation
      const { ranges = [], type } = rule
      const isOutdated = dirty?.has(rule) || (isNewDay && type === CondFormatType.timePeriod)
      if (!isOutdated && !ranges.some(range => changed.some(other => range.intersects(other)))) continue
      if (isOutdated || isJoint) cells.push(...ranges)
      evaluation.reset()
    }
    this.forgetResults()
    return cells
  }
}

const rulesBySheet = new WeakMap<Worksheet, SheetRules>()

function rulesOf(sheet: Worksheet): SheetRules {
  let rules = rulesBySheet.get(sheet)
  if (!rules) rulesBySheet.set(sheet, (rules = new SheetRules(sheet)))
  return rules
}

export function cellRules(sheet: Worksheet, row: number, column: number): CellRules {
  return sheet.conditionalFormats.length === 0 ? noRules : rulesOf(sheet).at(row, column)
}

registerFormatSource((sheet, layers) => {
  if (sheet.conditionalFormats.length === 0) return
  const rules = rulesOf(sheet)
  // Data bars and icons are drawn separately and have no format.
  const formatting = rules.all.filter(({ rule }) => rule.dxf !== undefined || rule.type === CondFormatType.colorScale)
  const items = formatting.map(evaluation => ({
    ranges: evaluation.rule.ranges ?? [],
    priority: priorityOf(evaluation.rule),
    dxf: evaluation.rule.dxf,
    getFormat: (row: number, column: number) => rules.at(row, column).formats.get(evaluation),
  }))
  layers.setConditions(items)
})

registerFormulaSeams({
  valuesChanged(workbook, changes) {
    for (const sheet of workbook.sheets) {
      if (sheet.conditionalFormats.length === 0) continue
      const cells = rulesBySheet.get(sheet)?.valuesChanged(changes.get(sheet.id) ?? []) ?? []
      if (cells.length > 0) workbook.eventBus.trigger('cleanCellCache', sheet.id, cells, true)
    }
  },
})

const forget = (...sheets: readonly Worksheet[]): void => {
  for (const sheet of sheets) rulesBySheet.get(sheet)?.reset()
}

registerStructureFollower({
  shift: sheet => forget(sheet),
  reorder: sheet => forget(sheet),
  move: ({ sheet, targetSheet }) => forget(sheet, targetSheet),
  copy: ({ targetSheet }) => forget(targetSheet),
})

followCells(condFormats, true)
