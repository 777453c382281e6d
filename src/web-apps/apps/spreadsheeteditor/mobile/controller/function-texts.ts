/** Loads the names and explanations of the worksheet functions in the user's language. */
import type { SpreadsheetEditor } from '../../../../../engine/cell/editor/spreadsheet-editor'
import { platform } from '../../../../../engine/common/base/platform'
import type { ApplicationServices } from '../../../common/mobile/services/application-services'
import { isRecord, textMember } from '../../../common/mobile/utils/read-member'
import { type FunctionDescriptions, storeFunctions } from '../stores/functions'

/** Language that is used if there is no file for the user's language. */
const fallback = 'en'

/** Number of the latest request. The results of earlier requests are ignored. */
let latestRequest = 0

export async function loadFunctions(
  { stores, extension }: Pick<ApplicationServices, 'stores' | 'extension'>,
  editor: SpreadsheetEditor,
): Promise<void> {
  const turn = ++latestRequest
  const language = stores.storeAppOptions.lang.toLowerCase().split(/[-_]/, 1)[0] ?? fallback
  const folder = `${extension.AppInfo.i18nHost}/cell/locale/l10n/functions`
  const load = async (name: string): Promise<unknown> => JSON.parse(await platform.fetchText(`${folder}/${name}.json`))
  const descriptions = await load(`${language}_desc`)
    .catch(() => load(`${fallback}_desc`))
    .catch(() => undefined)
  if (turn !== latestRequest) return
  const separator = editor.zyl_getFunctionArgumentSeparator()
  storeFunctions.initFunctions(editor.zyl_getFormulasInfo(), readDescriptions(descriptions), separator, editor)
}

function readDescriptions(file: unknown): FunctionDescriptions {
  if (!isRecord(file)) return {}
  const entries = Object.entries(file).map(([name, texts]) => {
    return [name, { a: textMember(texts, 'a') ?? '', d: textMember(texts, 'd') ?? '' }] as const
  })
  return Object.fromEntries(entries)
}
