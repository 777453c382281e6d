/** Pictures that the user brings from the device. They become part of the document, whatever happens to their files. */
import { c_oZylAsyncAction, c_oZylAsyncActionType } from '../base/constants/async-actions'
import { c_oZylError } from '../base/constants/error-ids'
import type { EventRegistry } from '../editor/event-registry'
import { keepPicture } from '../images/user-pictures'
import type { PictureUpload } from './bullet-picture'

declare module '../editor/event-registry' {
  interface EngineEvents {
    /** Something begins that takes long: a `c_oZylAsyncActionType`, and a `c_oZylAsyncAction`. */
    zyl_onStartAction: [kind: number, id: number]
    zyl_onEndAction: [kind: number, id: number]
  }
}

const { PictureKindError, PictureNotLoadedError } = c_oZylError.ID

/** What it answers as addresses are ids of pictures, as drawings have them. */
export function createPictureUpload(
  events: Pick<EventRegistry, 'raise'>,
  { severalFiles = false } = {},
): PictureUpload {
  const action = [c_oZylAsyncActionType.BlockInteraction, c_oZylAsyncAction.Upload] as const
  return {
    chooseFiles: () => choosePictures(severalFiles),

    async uploadFiles(files) {
      const ids: string[] = []
      for (const file of files) {
        let bytes
        try {
          bytes = new Uint8Array(await file.arrayBuffer())
        } catch {
          return PictureNotLoadedError
        }
        const id = keepPicture(bytes)
        if (id === undefined) return PictureKindError
        ids.push(id)
      }
      return ids
    },

    startAction: () => events.raise('zyl_onStartAction', ...action),
    endAction: () => events.raise('zyl_onEndAction', ...action),
  }
}

/** To be called inside the user's tap, or phones refuse it. Some never tell that the user has changed his mind. */
function choosePictures(severalFiles: boolean): Promise<readonly File[]> {
  const input = document.createElement('input')
  Object.assign(input, { type: 'file', accept: 'image/*', multiple: severalFiles, hidden: true })
  return new Promise(resolve => {
    const end = (): void => {
      input.remove()
      resolve([...(input.files ?? [])])
    }
    input.addEventListener('change', end)
    input.addEventListener('cancel', end)
    // Web views lose track of a chooser that stands on no page.
    document.body.append(input)
    input.click()
  })
}
