import { runWithCode } from '../../common/base/needs-code'
import { objectRegistry } from '../../common/base/object-registry'
import { loadAnnotations } from '../annotations/annotation-loading'
import { fileAnnotationsOf } from '../annotations/file-annotations'
import { PdfFilePage } from '../file/pdf-file'
import { leaveActiveObject } from './active-object'
import { replaceFile } from './file-steps'
import { doAction, refresh } from './history-actions'
import { pageList } from './page-operations'
import { PdfAction } from './pdf-dfh'
import type { CPdfDocument } from './pdf-document'
import { CPdfPage } from './pdf-page'

/**
 * Inserts the pages of another file, with their fields, in one undo step. Returns false if the user may not edit or the
 * file has changed meanwhile. Fails if the other file can't be read.
 */
export async function mergeFile(
  document: CPdfDocument,
  added: Uint8Array<ArrayBuffer>,
  position = document.pages.length,
): Promise<boolean> {
  const { file } = document
  if (!file || document.editor?.permits('edit') === false) return false
  const { bytes: before, module } = file
  const merged = await file.merge(added)
  const objects = await file.readObjects(merged)
  const first = module.getPages().length
  const forms = objects?.hasFields ? await import('../forms/merged-fields') : undefined
  const fields = objects && (await forms?.readMergedFields(objects))
  if (document.file !== file || file.bytes !== before) return false
  // Behind the new pages, the file can have others that aren't shown.
  const isNew = ({ page = -1 }: { readonly page?: number | undefined }): boolean =>
    page >= first && page < module.getPages().length
  const offset = Math.min(position, document.pages.length) - first
  // What was typed has its own undo step.
  leaveActiveObject(document)
  const pages = doAction(document, PdfAction.Pages, () => {
    module.forgetPages(first)
    fileAnnotationsOf(document).forgetPages(first)
    replaceFile(document, merged)
    const entries = module.getPages().slice(first)
    const created = objectRegistry.whileNotReading(() => entries.map(page => new CPdfPage(new PdfFilePage(page))))
    pageList.insert(document, first + offset, created)
    if (fields) forms?.addMergedFields(document, { ...fields, fields: fields.fields.filter(isNew) }, offset)
    return created
  })
  if (!pages) return false
  const infos = objects?.annotationInfos.filter(isNew) ?? []
  await runWithCode(() => {
    // The pages may have moved while code was loaded.
    const index = pages[0]?.index ?? -1
    if (index >= 0) objectRegistry.whileLoading(() => void loadAnnotations(document, infos, index - first))
  })
  refresh(document)
  // The annotations came after the end of the action, so the comments and the fonts are looked through again.
  document.editor?.raise('zyl_onUserActionEnd')
  return true
}
