import { paragraphsOf } from '../blocks/container-selection'
import { replaceItem } from '../text/containers/item-rows'
import { getContentPos } from '../text/cursor/paragraph-selection'
import { placeAt } from '../text/cursor/text-walk'
import { correctContent, moveCursorTo } from '../text/paragraph/content-correction'
import { runsOf } from '../text/paragraph/paragraph-content'
import { runWithoutTrackedRevisions } from '../text/props/track-changes-state'
import { runFormatting } from '../text/run/run-changes'
import { changedRunProps } from '../text/run/run-formatting'
import { elementsIn, leaveElements } from './block-elements'
import type { CBlockContentControl } from './block-control'
import { isAroundBlocks } from './control-settings'
import type { CInlineContentControl } from './inline-control'

/** What makes text look as if it was to be filled in. */
const ownLook = { RStyle: null, Underline: null, Color: null, TextFill: null } as const

/** The user takes a control away, and its text stays as any other. */
export function removeControl(control: CInlineContentControl | CBlockContentControl): void {
  const holders = isAroundBlocks(control) ? paragraphsOf({ content: elementsIn(control) }) : [control]
  for (const run of holders.flatMap(holder => [...runsOf(holder)])) {
    runFormatting.set(run, changedRunProps(run.pr, ownLook).share())
  }
  if (isAroundBlocks(control)) leaveElements(control)
  else unwrapControl(control)
}

/** The control goes, and what it holds takes its place. The cursor stays where it is. */
export function unwrapControl(control: CInlineContentControl): void {
  const { paragraph, parent } = control
  if (!parent) return
  const place = paragraph && placeAt(paragraph, getContentPos(paragraph))
  runWithoutTrackedRevisions(() => replaceItem(control, control.releaseContent()))
  if (!paragraph) return
  if (place?.run.parent) moveCursorTo(paragraph, place)
  correctContent(paragraph)
}
