/** Registers all commands of the text document editor. Code that creates an editor must import this file. */
import './clipboard-commands'
import './comment-commands'
import './comparison-commands'
import './contents-previews'
import './control-commands'
import './document-information'
import './drawing-commands'
import './equation-commands'
import './field-commands'
import './held-document'
import './link-commands'
import './paragraph-commands'
import './protection-commands'
import './review-commands'
import './search-commands'
import './section-commands'
import './selection-commands'
import './selection-format'
import './table-commands'
import './table-previews'
import './text-commands'
import { loadEquations } from '../../common/binary/math/equation-forms'
import { loadChartCode } from '../../common/editor/chart-code'
import { registerScriptHost } from '../../common/scripting/script-hosts'
import type { WordEditor } from './word-editor'

// The import sits inside the function, so registering the host doesn't load its code yet. Chart
// code and equations are loaded at the same time, and the host is handed over only when all three
// are ready, so scripts can rely on them. If one of them fails to load, the promise rejects and no
// host is returned.
registerScriptHost<WordEditor>('word', async () => {
  const [{ textScriptHost }] = await Promise.all([import('../api/script-host'), loadChartCode(), loadEquations()])
  return textScriptHost
})
