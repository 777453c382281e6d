import { onResetEngine } from '../../../common/base/reset-engine'
import { isTextRun } from '../cursor/content-pos'
import { selectedItems } from '../cursor/paragraph-selection'
import type { CRunProps } from '../props/run-props'
import { addToContent, removeFromContent } from './container-items'
import { CInlineContainer } from './inline-container'
import { partRun } from './item-rows'

type CreateControl = (props: Readonly<CRunProps> | undefined) => CInlineContainer

let createControl: CreateControl | undefined
onResetEngine(() => (createControl = undefined))

/** Sets the function that creates content controls. Until then, none can be created. */
export function registerContentControls(create: CreateControl): void {
  createControl = create
}

/**
 * Moves the selected text of the container into a new content control and selects it. Without a selection, adds an
 * empty content control. Returns undefined if that isn't possible.
 */
export function wrapInContentControl(container: CInlineContainer): CInlineContainer | undefined {
  if (!createControl) return undefined
  const { content, selection } = container
  const control = createControl(container.getDirectRunProps())
  if (!selection.isUsed) {
    control.fillWithPlaceholder()
    container.addAtCursor(control)
    return control
  }
  const [first, last] = selectedItems(container)
  const only = first === last ? content[first] : undefined
  if (only instanceof CInlineContainer) return wrapInContentControl(only)
  const [start, end] = [content[first], content[last]]
  if (!start || !end || !isTextRun(start) || !isTextRun(end) || !content.slice(first, last + 1).every(isTextRun)) {
    return undefined
  }
  const [startPosition] = start.getSelectedRange()
  const [, endPosition] = end.getSelectedRange()
  container.removeSelection()
  const behind = partRun({ run: end, position: endPosition })
  const { length } = content
  const from = partRun({ run: start, position: startPosition })
  addToContent(control, 0, removeFromContent(container, from, behind + content.length - length - from))
  if (control.isEmpty()) control.fillWithPlaceholder()
  addToContent(container, from, [control])
  Object.assign(selection, { isUsed: true, start: from, end: from })
  control.selectAll(1)
  return control
}
