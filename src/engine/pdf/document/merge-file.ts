import { runWithCode } from '../../common/base/needs-code'
import { objectRegistry } from '../../common/base/object-registry'
import { loadAnnotations } from '../annotations/annotation-loading'
import { PdfFilePage } from '../file/pdf-file'
import { replaceFile } from './file-steps'
import { doAction, refresh } from './history-actions'
import { pageList } from './page-operations'
import { PdfAction } from './pdf-dfh'
import type { CPdfDocument } from './pdf-document'
import { CPdfPage } from './pdf-page'

/**
 * The pages of another file come into this one, in one step. Their fields are pictures until the file is opened again. False when
 * the file has changed meanwhile; fails when the other one can't be read.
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
  if (document.file !== file || file.bytes !== before) return false
  const first = module.getPages().length
  const isDone = doAction(document, PdfAction.Pages, () => {
    replaceFile(document, merged)
    const pages = objectRegistry.whileNotReading(() =>
      module
        .getPages()
        .slice(first)
        .map(page => new CPdfPage(new PdfFilePage(page))),
    )
    pageList.insert(document, Math.min(position, document.pages.length), pages)
    return true
  })
  if (!isDone) return false
  const infos = (await file.readObjects())?.annotationInfos ?? []
  const offset = Math.min(position, document.pages.length) - first
  if (file.bytes === merged) {
    const ofPages = infos.filter(({ page }) => page >= first)
    await runWithCode(() => objectRegistry.whileLoading(() => void loadAnnotations(document, ofPages, offset)))
    refresh(document)
  }
  return true
}
