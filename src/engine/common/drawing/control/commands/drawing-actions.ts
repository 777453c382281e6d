/** Names of the undo steps for drawings. */
export const DrawingAction = {
  Command: 8800,
  Move: 8801,
  Resize: 8802,
  Turn: 8803,
  Adjust: 8804,
  AddShape: 8805,
  AddInk: 8806,
  EraseInk: 8807,
  RemoveAllInk: 8808,
  Remove: 8809,
  AddText: 8810,
  InsertText: 8811,
  TypeText: 8812,
  FormatText: 8813,
  ChangeProperties: 8814,
  AddHyperlink: 8815,
  ChangeHyperlink: 8816,
  Align: 8817,
  Distribute: 8818,
  Nudge: 8819,
  Group: 8820,
  Ungroup: 8821,
  ChangeOrder: 8822,
  Merge: 8823,
} as const
export type DrawingAction = (typeof DrawingAction)[keyof typeof DrawingAction]

const inkActions: ReadonlySet<number | undefined> = new Set([
  DrawingAction.AddInk,
  DrawingAction.EraseInk,
  DrawingAction.RemoveAllInk,
])

/**
 * Whether an undo step has this name because something was drawn or erased by hand. This can happen far away from the
 * selection, so undo and redo don't scroll to it.
 */
export function isInkAction(name: number | undefined): boolean {
  return inkActions.has(name)
}
