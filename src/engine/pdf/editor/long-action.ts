import { c_oZylAsyncActionType } from '../../common/base/constants/async-actions'
import { platform } from '../../common/base/platform'
import type { PdfEditor } from './pdf-editor'

/** For what takes seconds in large files: the user sees that, and changes nothing meanwhile. `kind` is a `c_oZylAsyncAction`. */
export async function runLongAction<Result>(
  editor: PdfEditor,
  kind: number,
  step: () => Promise<Result>,
): Promise<Result> {
  const action = [c_oZylAsyncActionType.BlockInteraction, kind] as const
  editor.raise('zyl_onStartAction', ...action)
  // The work leaves no time for painting.
  await new Promise<void>(done => platform.requestFrame(() => setTimeout(done)))
  try {
    return await step()
  } finally {
    editor.raise('zyl_onEndAction', ...action)
  }
}
