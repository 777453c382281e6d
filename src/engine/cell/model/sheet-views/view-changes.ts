/** Adding, removing, renaming and changing the named views of a sheet. */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { createGuid } from '../../../common/base/guid'
import { ZylCH } from '../history/change-kinds'
import { changeList, ListChangeData } from '../history/list-change'
import { fromTo } from '../history/undo-data'
import { registerSheetPart } from '../sheet-parts'
import { keyOf } from '../tables/table-column-names'
// Imported first, because copied views need the new names of the copied tables.
import '../tables/table-registry'
import type { Worksheet } from '../worksheet'
import type { NamedSheetView } from './named-sheet-view'

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    /**
     * Called when the named views of a sheet, or its active view, have changed. `position` is the index of the sheet.
     */
    zyl_onRefreshNamedSheetViewList: [position: number]
  }
}

type View = Readonly<NamedSheetView>

/** Permissions that are checked before a view is renamed. */
interface NamedViewRights {
  canEdit(sheetId: string): boolean
  /** Requests the lock of the view, which another user may hold. */
  lock(sheet: Worksheet, view: View, answer: (isGranted: boolean) => void): void
}

/** By default, for a single user, everything is allowed. */
let rights: NamedViewRights = { canEdit: () => true, lock: (_sheet, _view, answer) => answer(true) }

export function registerNamedViewRights(newRights: NamedViewRights): void {
  rights = newRights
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

/** Adds a view and returns it as stored, with an id. */
export function addNamedSheetView(sheet: Worksheet, view: View): View {
  const added = Object.assign(view.copy(), { id: view.id ?? `{${createGuid()}}` }).share()
  changeViews(sheet, new ListChangeData<View>({ index: sheet.namedViews.length, to: added }))
  return added
}

/** Removes views. If the active view is among them, the sheet is shown without a view again. */
export function removeNamedSheetViews(sheet: Worksheet, views: readonly View[]): void {
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    for (const view of views) {
      const index = sheet.namedViews.findIndex(({ id }) => id === view.id)
      if (index < 0) continue
      if (sheet.activeNamedViewId === view.id) sheet.activeNamedViewId = undefined
      changeViews(sheet, new ListChangeData<View>({ index, from: sheet.namedViews[index] }))
    }
  })
}

/** Replaces the view that has the id of `from`. */
export function replaceNamedSheetView(sheet: Worksheet, from: View, to: View): void {
  const index = sheet.namedViews.findIndex(({ id }) => id === from.id)
  if (index >= 0) changeViews(sheet, new ListChangeData<View>({ index, from, to }))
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

/** Sets the function that is called when the named views of a sheet have changed. */
export function onViewsChanged(follow: (sheet: Worksheet) => void): void {
  viewsChanged = follow
}

function setViews(sheet: Worksheet, views: readonly View[]): void {
  sheet.namedViews = views
  viewsChanged(sheet)
  sheet.workbook.eventBus.trigger('zyl_onRefreshNamedSheetViewList', sheet.index)
}

/** Returns the view with new table names in its filters, or the same view if no name changes. */
function withTableNames(view: View, nameOf: (name: string) => string): View {
  const filters = view.filters?.map(filter => {
    const { tableName } = filter
    const next = tableName && nameOf(tableName)
    return next === tableName ? filter : Object.assign(filter.copy(), { tableName: next })
  })
  const isSame = filters?.every((filter, i) => filter === view.filters?.[i]) ?? true
  return isSame ? view : Object.assign(view.copy(), { filters }).share()
}

/** Updates the filters of named views after a table was renamed. */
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
