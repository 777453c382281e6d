import { paragraphsOf } from '../blocks/container-selection'
import { replaceItem } from '../text/containers/item-rows'
import { cursorPlace } from '../text/cursor/text-walk'
import { correctContent, moveCursorTo } from '../text/paragraph/content-correction'
import { runsOf } from '../text/paragraph/paragraph-content'
import { runWithoutTrackedRevisions } from '../text/props/track-changes-state'
import { runFormatting } from '../text/run/run-changes'
import { changedRunProps } from '../text/run/run-formatting'
import { elementsIn, leaveElements } from './block-elements'
import type { CBlockContentControl } from './block-control'
import { isAroundBlocks } from './control-settings'
import type { CInlineContentControl } from './inline-control'

/** Formatting of placeholder text, which is removed together with the control. */
const ownLook = { RStyle: null, Underline: null, Color: null, TextFill: null } as const

/** Removes a control at the user's request. Its text stays, without the formatting of a placeholder. */
export function removeControl(control: CInlineContentControl | CBlockContentControl): void {
  const holders = isAroundBlocks(control) ? paragraphsOf({ content: elementsIn(control) }) : [control]
  for (const run of holders.flatMap(holder => [...runsOf(holder)])) {
    runFormatting.set(run, changedRunProps(run.pr, ownLook).share())
  }
  if (isAroundBlocks(control)) leaveElements(control)
  else unwrapControl(control)
}

/** Replaces a control with its content. The cursor stays in its place. */
export function unwrapControl(control: CInlineContentControl): void {
  const { paragraph, parent } = control
  if (!parent) return
  const place = paragraph && cursorPlace(paragraph)
  runWithoutTrackedRevisions(() => replaceItem(control, control.releaseContent()))
  if (!paragraph) return
  if (place?.run.parent) moveCursorTo(paragraph, place)
  correctContent(paragraph)
}

/** Removes a temporary control after its first change, and keeps its text. Forms and empty controls stay. */
export function unwrapTemporary(control: CInlineContentControl): void {
  const { isTemporary, form } = control.settings
  if (isTemporary && !form && !control.isPlaceholder()) unwrapControl(control)
}
