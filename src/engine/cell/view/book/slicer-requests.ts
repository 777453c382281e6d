/** Changes the properties of slicers. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { findSlicer } from '../../pivot/slicer/slicer-registry'
import { setSlicerProperties as setProperties, type SlicerProperties } from '../../pivot/slicer/slicer-properties'
import type { BookView } from './book-view'

/** Changes all given slicers in one undo step. A new name is only set if there is a single slicer. */
export function setSlicerProperties(
  { workbook, coEditing, bus }: BookView,
  names: readonly string[],
  properties: Readonly<SlicerProperties>,
): void {
  const sheets = new Set(names.flatMap(name => findSlicer(workbook, name)?.sheet ?? []))
  if (sheets.size === 0 || coEditing.isGloballyLocked) return
  const newProperties = names.length === 1 ? properties : Object.assign(properties.copy(), { name: undefined })
  coEditing.lock(
    Array.from(sheets, ({ id }) => ({ sheetId: id })),
    isGranted => {
      if (isGranted) {
        workbook.history.runAction(ActionDescription.Unnamed, () => {
          for (const name of names) setProperties(workbook, name, newProperties)
        })
      }
      bus.trigger('selectionChanged')
    },
  )
}
