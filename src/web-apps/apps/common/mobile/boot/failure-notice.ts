import { c_oZylError, type ErrorId } from '../../../../../engine/common/base/constants/error-ids'

const { ID } = c_oZylError
const failures = new Map<ErrorId, string>([
  [ID.AddressUnreadableError, 'The document could not be loaded.'],
  [ID.NeedsConversionError, 'The app has to convert this file before it can be opened here.'],
  [ID.UnknownFormatError, 'This file is not a document that this editor can open.'],
  [ID.DamagedDocumentError, 'The document is damaged and could not be opened.'],
  [ID.FileNotWrittenError, 'The file could not be written.'],
  [ID.FileTypeUnsupportedError, 'This editor cannot write files of this type.'],
])

/** What went wrong with the document's file, in one sentence; undefined for errors of another kind. */
export function fileFailure(id: ErrorId): string | undefined {
  return failures.get(id)
}

/** Shows the sentence over the page; with `leave`, its button leaves the editor. */
export function showFailure(text: string, { leave }: { leave?: () => void }): void {
  const notice = document.createElement('div')
  notice.className = 'failure-notice'
  notice.setAttribute('role', 'alert')
  const button = document.createElement('button')
  button.textContent = leave ? 'Close' : 'OK'
  button.addEventListener('click', () => {
    if (leave) leave()
    else hideFailure()
  })
  notice.append(text, button)
  document.body.append(notice)
}

export function hideFailure(): void {
  document.querySelector('.failure-notice')?.remove()
}
