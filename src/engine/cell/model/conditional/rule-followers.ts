/** Updates rules when their cells, or the cells that their formulas refer to, move. */
import { blockMovement, referenceMovement, shiftMovement } from '../../formula/changes/reference-shift'
import { CellRectangle, type CellOffset } from '../cell-rectangle'
import { hasShownRows } from '../lines/filtered-rows'
import { registerSheetPart } from '../sheet-parts'
import { transferOffset } from '../structure/copied-cells'
import { registerStructureFollower, type BlockTransfer } from '../structure/structure-followers'
import { onTableResized } from '../tables/table-changes'
// Copies the tables of a sheet. Imported first, because formulas in copied rules need the new table names.
import '../tables/table-registry'
import type { Worksheet } from '../worksheet'
import { copiedFormula, grownFormula, movedFormula, rebasedFormula } from './moved-formula'
import { cutAndJoin, cutOut, joinRanges, shiftRanges, type RangeList } from './range-list'
import type { CellRule, RuleStore } from './rule-store'

/** Returns the parts of the ranges that the transfer moves or copies, at their new positions. */
export function arrivingRanges(ranges: RangeList, transfer: BlockTransfer): RangeList {
  const { rows, columns } = transferOffset(transfer)
  return ranges.flatMap(range => {
    const part = range.intersection(transfer.source)
    return part ? [new CellRectangle(part.c1 + columns, part.r1 + rows, part.c2 + columns, part.r2 + rows)] : []
  })
}

/**
 * Returns the cells that are inserted directly after the ranges: below a range with several rows, or beside one with
 * several columns. They get the formats of the cells before them, and so also their rules.
 */
function cellsAddedAtEnd(ranges: RangeList, block: CellRectangle, { rows, columns }: CellOffset): RangeList {
  return ranges.flatMap(({ c1, r1, c2, r2 }) => {
    const isAbove = rows > 0 && r2 > r1 && r2 === block.r1 - 1 && c1 >= block.c1 && c2 <= block.c2
    if (isAbove) return [new CellRectangle(c1, block.r1, c2, block.r2)]
    const isBefore = columns > 0 && c2 > c1 && c2 === block.c1 - 1 && r1 >= block.r1 && r2 <= block.r2
    return isBefore ? [new CellRectangle(block.c1, r1, block.c2, r2)] : []
  })
}

/**
 * Returns the cells of the target that continue a rule. These are in columns of the source that the rule covers from top
 * to bottom or, if the target is beside the source, in rows that it covers from side to side. The rule can be missing in
 * rows that a filter hides, because formats that are pasted into a column skip them.
 */
function continuation(sheet: Worksheet, ranges: RangeList, source: CellRectangle, target: CellRectangle): RangeList {
  if (!ranges.some(range => range.intersects(source))) return []
  const isBeside = target.c1 > source.c2 || target.c2 < source.c1
  const missing = cutOut([source], ranges).filter(cells => isBeside || hasShownRows(sheet, cells))
  const withoutRule = missing.map(({ c1, r1, c2, r2 }) =>
    isBeside ? new CellRectangle(target.c1, r1, target.c2, r2) : new CellRectangle(c1, target.r1, c2, target.r2),
  )
  return cutOut([target], withoutRule)
}

/** Returns the cells of a rule on `ruleSheet` after a move or copy, which overwrites the target. */
export function transferredRanges(
  ranges: RangeList,
  transfer: BlockTransfer,
  ruleSheet: Worksheet,
  isCopy = false,
): RangeList {
  const { sheet, source, targetSheet, target } = transfer
  const holes = [...(ruleSheet === sheet && !isCopy ? [source] : []), ...(ruleSheet === targetSheet ? [target] : [])]
  const arriving = ruleSheet === sheet && sheet === targetSheet ? arrivingRanges(ranges, transfer) : []
  return cutAndJoin(ranges, holes, arriving)
}

/**
 * Keeps a list of rules up to date when cells move. `areLooks` is true for rules that determine the appearance of
 * cells. When cells are copied within their sheet, the copies then get a rule of their own, unless the transfer has
 * `joinsCopies` set. Rules of other kinds are extended to the copies.
 */
export function followCells<Rule extends CellRule<Rule>>(store: RuleStore<Rule>, areLooks: boolean): void {
  /**
   * Changes all rules of a sheet. `follow` returns the new cells of a rule, and `rewrite` its new formulas. A rule
   * without any cells left is deleted.
   */
  const changeRules = (
    sheet: Worksheet,
    follow: (ranges: RangeList) => RangeList,
    rewrite: (text: string, before: RangeList, after: RangeList) => string,
  ): void => {
    for (const rule of store.of(sheet)) {
      const { ranges: before = [] } = rule
      const after = follow(before)
      if (after.length === 0 && before.length > 0) {
        store.replace(sheet, rule, undefined)
        continue
      }
      const next = rule.mapFormulas(text => rewrite(text, before, after))
      if (after !== before) store.replace(sheet, rule, next.with({ ranges: after }))
      else if (next !== rule) store.replace(sheet, rule, next)
    }
  }

  /** Extends rules of the source to the target, unless its cells have rules of their own. */
  const continueRules = (sheet: Worksheet, source: CellRectangle, target: CellRectangle): void => {
    const rules = store.of(sheet)
    const coveredRanges = rules.flatMap(({ ranges = [] }) => ranges)
    for (const rule of rules) {
      const { ranges = [] } = rule
      const added = continuation(sheet, ranges, source, target)
      // Files can have thousands of rules for other cells.
      const free = added.length > 0 ? cutOut(added, coveredRanges) : []
      if (free.length > 0) store.replace(sheet, rule, store.withCells(sheet, rule, joinRanges([...ranges, ...free])))
    }
  }

  registerStructureFollower({
    hasRecords: true,
    shift(sheet, block, offset) {
      const movement = shiftMovement(sheet.id, block, offset)
      for (const ruleSheet of sheet.workbook.sheets) {
        const follow = (ranges: RangeList): RangeList => {
          if (ruleSheet !== sheet) return ranges
          const added = areLooks ? cellsAddedAtEnd(ranges, block, offset) : []
          const shifted = shiftRanges(ranges, block, offset)
          return added.length > 0 ? joinRanges([...shifted, ...added]) : shifted
        }
        changeRules(ruleSheet, follow, (text, before, after) => movedFormula(text, ruleSheet, before, after, movement))
      }
    },
    move(transfer) {
      const { sheet, source, targetSheet } = transfer
      const movement = blockMovement({ sheetId: sheet.id, range: source }, transferOffset(transfer), targetSheet.id)
      const arriving = sheet === targetSheet ? [] : store.of(sheet)
      for (const ruleSheet of sheet.workbook.sheets) {
        const follow = (ranges: RangeList): RangeList => transferredRanges(ranges, transfer, ruleSheet)
        changeRules(ruleSheet, follow, (text, before, after) => movedFormula(text, ruleSheet, before, after, movement))
      }
      for (const rule of arriving) {
        const { ranges: before = [] } = rule
        const ranges = arrivingRanges(before, transfer)
        if (ranges.length === 0) continue
        const rewrite = (text: string): string => movedFormula(text, sheet, before, ranges, movement, targetSheet)
        store.add(targetSheet, rule.mapFormulas(rewrite).with({ ranges }))
      }
    },
    moveReferences(sheet, moves) {
      const movement = referenceMovement(sheet.id, moves)
      // Relative references of these cells are meant for cells that stay beside them.
      const isMoved = (range: CellRectangle): boolean => moves.some(({ from }) => from.intersects(range))
      for (const ruleSheet of sheet.workbook.sheets) {
        changeRules(
          ruleSheet,
          ranges => ranges,
          (text, ranges) =>
            ruleSheet === sheet && ranges.some(isMoved)
              ? text
              : movedFormula(text, ruleSheet, ranges, ranges, movement),
        )
      }
    },
    copy(transfer) {
      const { sheet, targetSheet, target, joinsCopies, copiesAppearanceOnly } = transfer
      if (copiesAppearanceOnly && !areLooks) return
      const hasOwnRules = sheet !== targetSheet || (areLooks && !joinsCopies)
      const arriving = hasOwnRules ? store.of(sheet) : []
      const follow = (ranges: RangeList): RangeList =>
        hasOwnRules ? cutAndJoin(ranges, [target]) : transferredRanges(ranges, transfer, targetSheet, true)
      changeRules(targetSheet, follow, (text, before, after) => rebasedFormula(text, targetSheet, before, after))
      for (const rule of arriving) {
        const { ranges: before = [] } = rule
        const ranges = arrivingRanges(before, transfer)
        if (ranges.length === 0) continue
        const copy = rule.mapFormulas(text => rebasedFormula(text, sheet, before, ranges)).with({ ranges })
        store.addCopy(targetSheet, rule, copy)
      }
    },
    fill: continueRules,
  })

  /**
   * Extends rules that cover a whole column of a table to new rows, unless these have rules of their own. Formulas that
   * refer to the column, such as those for a list of choices, also include the new rows.
   */
  onTableResized((sheet, before, after) => {
    if (after.r2 <= before.r2) return
    const growth = { sheet, before, after }
    for (const ruleSheet of sheet.workbook.sheets) {
      const unmoved = (ranges: RangeList): RangeList => ranges
      changeRules(ruleSheet, unmoved, text => grownFormula(text, ruleSheet, growth))
    }
    continueRules(sheet, before, new CellRectangle(before.c1, before.r2 + 1, before.c2, after.r2))
  })

  registerSheetPart({
    /**
     * Copies the rules. Their ids are derived from the sheet's id, so that they are the same for every user and after a
     * redo.
     */
    copy(source, target, names) {
      const rules = store.of(source).map(rule => {
        const copy = rule.mapFormulas(text => copiedFormula(text, source, target, names.tables))
        return copy.with({ id: `${target.id}/${rule.id}` })
      })
      store.put(target, rules)
    },
    finishOpened(sheet) {
      store.refresh(sheet)
    },
    placed(sheet, isThere) {
      store.followSheet(sheet, isThere)
    },
  })
}
