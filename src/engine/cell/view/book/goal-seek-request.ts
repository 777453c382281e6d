/** Goal seek: finds the value of a cell with which a formula has a given result. */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { goalSeek, type GoalSeekResult, notFound } from '../../formula/solver/goal-seek'
import { ReferenceParser, splitReferences } from '../../formula/text/reference-parser'
import { CellRectangle } from '../../model/cell-rectangle'
import type { Worksheet } from '../../model/worksheet'
import type { BookView } from './book-view'
import { checkCellRights } from './cell-changes'

/**
 * Changes `changingCell` until the formula in `formulaCell` has the value in `targetText`. References are written as a
 * user types them, with or without a sheet; of several, the first is used. `done` is called once with the result, also
 * if the document can't be edited.
 */
export function startGoalSeek(
  view: BookView,
  formulaCell: string,
  targetText: string,
  changingCell: string,
  done: (result: GoalSeekResult) => void = () => undefined,
): void {
  const { editor, coEditing, workbook } = view
  if (coEditing.isGloballyLocked || !editor.permits('edit')) return done(notFound)
  const refuse = (error: Parameters<typeof editor.reportError>[0]): void => {
    editor.reportError(error)
    done(notFound)
  }
  const { GoalSeekFormulaError, GoalSeekValueError, GoalSeekLockError } = c_oZylError.ID
  const formula = cellOf(view, formulaCell)
  const changing = cellOf(view, changingCell)
  const target = Number(targetText.trim().replace(',', '.'))
  if (!formula) return refuse(GoalSeekFormulaError)
  if (!changing || targetText.trim() === '' || !Number.isFinite(target)) return refuse(GoalSeekValueError)
  checkCellRights(view.sheetViewOf(changing.sheet.id), [changing.range], undefined, isAllowed => {
    if (!isAllowed) return done(notFound)
    const locks = [changing, formula].map(({ sheet, range }) => ({ sheetId: sheet.id, range }))
    coEditing.lock(locks, isGranted => {
      if (!isGranted) return refuse(GoalSeekLockError)
      const [from, by] = [formula.range.toA1(), changing.range.toA1()]
      done(
        workbook.history.runAction(ActionDescription.Unnamed, () =>
          goalSeek(workbook, from, target, by, formula.sheet, changing.sheet),
        ),
      )
    })
  })
}

function cellOf(
  { workbook }: BookView,
  text: string,
): { readonly sheet: Worksheet; readonly range: CellRectangle } | undefined {
  const [first = ''] = splitReferences(text.trim().replace(/^=/, ''))
  const named = ReferenceParser.parseSheetRange(first.trim())
  const range = named?.range ?? ReferenceParser.parseRange(first.trim())
  const sheet = named?.first ? workbook.getWorksheetByName(named.first) : workbook.activeSheet
  return range && sheet && { sheet, range: new CellRectangle(range.c1, range.r1) }
}
