/** Script that host pages load to embed an editor. */

import { DocEditor } from './doc-editor'
import { apiScriptAddress } from './frame-address'

export type DocsAPI = { readonly DocEditor: typeof DocEditor }

declare global {
  var DocsAPI: DocsAPI
}

globalThis.DocsAPI = { DocEditor }

const scriptAddress = apiScriptAddress()
const placeholder = scriptAddress && new URL(scriptAddress).searchParams.get('placeholder')
if (placeholder) DocEditor.warmUp(placeholder)
