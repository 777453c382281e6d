import { replaceItem } from '../text/containers/item-rows'
import { getContentPos } from '../text/cursor/paragraph-selection'
import { placeAt } from '../text/cursor/text-walk'
import { correctContent, moveCursorTo } from '../text/paragraph/content-correction'
import { runWithoutTrackedRevisions } from '../text/props/track-changes-state'
import type { CInlineContentControl } from './inline-control'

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
