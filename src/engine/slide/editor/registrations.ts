/** Registers all commands of `PresentationEditor`. Must be imported wherever one is created. */
import './animation-commands'
import './clipboard-commands'
import './comment-commands'
import './design-commands'
import './document-information'
import './drawing-commands'
import './equation-commands'
import './footer-commands'
import './held-document'
import './link-commands'
import './master-commands'
import './paragraph-commands'
import './search-commands'
import './selection-format'
import './slide-commands'
import './table-commands'
import './table-previews'
import './text-commands'
import './transition-commands'
import '../show/show-commands'
import { loadEquations } from '../../common/binary/math/equation-forms'
import { loadChartCode } from '../../common/editor/chart-code'
import { registerScriptHost } from '../../common/scripting/script-hosts'
import type { PresentationEditor } from './presentation-editor'

// The host is imported only when the callback runs, which keeps the scripting code out of the
// initial load. Chart code and equations load in parallel with it, and the host is returned once
// all three are ready, so scripts can use both without waiting. If one fails to load, the promise
// rejects.
registerScriptHost<PresentationEditor>('slide', async () => {
  const [{ slideScriptHost }] = await Promise.all([import('../api/script-host'), loadChartCode(), loadEquations()])
  return slideScriptHost
})
