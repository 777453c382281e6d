import { c_oZylAsyncActionType } from '../../common/base/constants/async-actions'
import { platform } from '../../common/base/platform'
import type { PdfEditor } from './pdf-editor'

/**
 * Runs a task that takes seconds in large files. A message is shown meanwhile, and the user can't change anything.
 * `kind` is a `c_oZylAsyncAction`.
 */
export async function runLongAction<Result>(
  editor: PdfEditor,
  kind: number,
  step: () => Promise<Result>,
): Promise<Result> {
  const action = [c_oZylAsyncActionType.BlockInteraction, kind] as const
  editor.raise('zyl_onStartAction', ...action)
  // The message is painted first, because nothing can be painted during the task.
  await new Promise<void>(done => platform.requestFrame(() => setTimeout(done)))
  try {
    return await step()
  } finally {
    editor.raise('zyl_onEndAction', ...action)
  }
}
