/** The named views of a sheet: they come, go and get other names. */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { createGuid } from '../../../common/base/guid'
import { ZylCH } from '../history/change-kinds'
import { changeList, ListChangeData } from '../history/list-change'
import { fromTo } from '../history/undo-data'
import { registerSheetPart } from '../sheet-parts'
import { keyOf } from '../tables/table-column-names'
// Copies tables first: the copies of views need their new names.
import '../tables/table-registry'
import type { Worksheet } from '../worksheet'
import type { NamedSheetView } from './named-sheet-view'

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    /** The named views of the sheet with this position, or the one in force, are others. */
    zyl_onRefreshNamedSheetViewList: [position: number]
  }
}

type View = Readonly<NamedSheetView>

/** Asked before a view gets another name. */
interface NamedViewRights {
  canEdit(sheetId: string): boolean
  /** Asks for the lock of the view, which other users may have. */
  lock(sheet: Worksheet, view: View, answer: (isGranted: boolean) => void): void
}

/** A single user has all rights. */
let rights: NamedViewRights = { canEdit: () => true, lock: (_sheet, _view, answer) => answer(true) }

export function registerNamedViewRights(given: NamedViewRights): void {
  rights = given
}

export function renameNamedSheetView(sheet: Worksheet, view: View, newName: string): void {
  const { eventBus, history } = sheet.workbook
  if (newName === view.name) return
  const refuse = () => {
    eventBus.trigger('zyl_onError', c_oZylError.ID.LockRefusedError, c_oZylError.Level.Ordinary)
  }
  if (!rights.canEdit(sheet.id)) return refuse()
  rights.lock(sheet, view, isGranted => {
    if (!isGranted) return refuse()
    history.runAction(ActionDescription.Unnamed, () => {
      history.addChange(ZylCH.NamedView.ViewRenamed, sheet.id, undefined, fromTo(view.name, newName, view.id))
      applyViewName(sheet, view.id, newName)
    })
  })
}

export function applyViewName(sheet: Worksheet, id: string | undefined, name: string | undefined): void {
  setViews(
    sheet,
    sheet.namedViews.map(view => (view.id === id ? Object.assign(view.copy(), { name }).share() : view)),
  )
}

/** Answers the view as it stands on the sheet. */
export function addNamedSheetView(sheet: Worksheet, view: View): View {
  const added = Object.assign(view.copy(), { id: view.id ?? `{${createGuid()}}` }).share()
  changeViews(sheet, new ListChangeData<View>({ place: sheet.namedViews.length, to: added }))
  return added
}

/** Without the one in force, the sheet shows everything again. */
export function removeNamedSheetViews(sheet: Worksheet, views: readonly View[]): void {
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    for (const view of views) {
      const place = sheet.namedViews.findIndex(({ id }) => id === view.id)
      if (place < 0) continue
      if (sheet.activeNamedViewId === view.id) sheet.activeNamedViewId = undefined
      changeViews(sheet, new ListChangeData<View>({ place, from: sheet.namedViews[place] }))
    }
  })
}

/** Puts another state of the view in place of the one that has its id. */
export function replaceNamedSheetView(sheet: Worksheet, from: View, to: View): void {
  const place = sheet.namedViews.findIndex(({ id }) => id === from.id)
  if (place >= 0) changeViews(sheet, new ListChangeData<View>({ place, from, to }))
}

function changeViews(sheet: Worksheet, change: ListChangeData<View>): void {
  const { history } = sheet.workbook
  history.runAction(ActionDescription.Unnamed, () => {
    history.addChange(ZylCH.NamedView.ViewReplaced, sheet.id, undefined, change)
    applyViewChange(sheet, change)
  })
}

export function applyViewChange(sheet: Worksheet, change: ListChangeData<View>): void {
  setViews(
    sheet,
    changeList(sheet.namedViews, change, (one, other) => one.id === other.id),
  )
}

let viewsChanged: (sheet: Worksheet) => void = () => {}

/** Whoever shows sheets by their views follows. */
export function onViewsChanged(follow: (sheet: Worksheet) => void): void {
  viewsChanged = follow
}

function setViews(sheet: Worksheet, views: readonly View[]): void {
  sheet.namedViews = views
  viewsChanged(sheet)
  sheet.workbook.eventBus.trigger('zyl_onRefreshNamedSheetViewList', sheet.index)
}

/** The same view when none of its filters belongs to a table that `nameOf` gives another name. */
function withTableNames(view: View, nameOf: (name: string) => string): View {
  const filters = view.filters?.map(filter => {
    const { tableName } = filter
    const next = tableName && nameOf(tableName)
    return next === tableName ? filter : Object.assign(filter.copy(), { tableName: next })
  })
  const isSame = filters?.every((filter, i) => filter === view.filters?.[i]) ?? true
  return isSame ? view : Object.assign(view.copy(), { filters }).share()
}

/** The table has another name, by which views know their filters for it. */
export function renameTableInViews(sheet: Worksheet, from: string, to: string): void {
  for (const view of sheet.namedViews) {
    const next = withTableNames(view, name => (keyOf(name) === keyOf(from) ? to : name))
    if (next !== view) replaceNamedSheetView(sheet, view, next)
  }
}

registerSheetPart({
  copy(source, target, { tables }) {
    target.namedViews = source.namedViews.map(view => withTableNames(view, name => tables.get(name) ?? name))
  },
})
