/** Pictures that the user brings from the device. They become part of the document, whatever happens to their files. */
import { c_oZylAsyncAction, c_oZylAsyncActionType } from '../base/constants/async-actions'
import { c_oZylError } from '../base/constants/error-ids'
import { withinTime } from '../base/within-time'
import type { EventRegistry } from '../editor/event-registry'
import { imageLoader } from '../images/image-loader'
import { fetchPicture, keepPicture, keepPictureData, longestPictureWait } from '../images/user-pictures'
import type { PictureUpload } from './bullet-picture'

declare module '../editor/event-registry' {
  interface EngineEvents {
    /** Something begins that takes long: a `c_oZylAsyncActionType`, and a `c_oZylAsyncAction`. */
    zyl_onStartAction: [kind: number, id: number]
    zyl_onEndAction: [kind: number, id: number]
  }
}

const { PictureKindError, PictureNotLoadedError } = c_oZylError.ID

const action = [c_oZylAsyncActionType.BlockInteraction, c_oZylAsyncAction.Upload] as const

/** The user sees that pictures are on their way, and can do nothing else. */
export async function whilePicturesCome<Result>(
  events: Pick<EventRegistry, 'raise'>,
  step: () => Promise<Result>,
): Promise<Result> {
  events.raise('zyl_onStartAction', ...action)
  try {
    return await step()
  } finally {
    events.raise('zyl_onEndAction', ...action)
  }
}

/** What it answers as addresses are ids of pictures, as drawings have them. */
function createPictureUpload(events: Pick<EventRegistry, 'raise'>, { severalFiles = false } = {}): PictureUpload {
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

/**
 * Lets the user choose pictures, and hands on their ids once they are loaded. What can't be shown is told to him and left out. To be
 * called inside his tap.
 */
export async function bringPictures(
  events: Pick<EventRegistry, 'raise'>,
  take: (ids: readonly string[]) => void,
  options?: { readonly severalFiles?: boolean },
): Promise<void> {
  const upload = createPictureUpload(events, options)
  const files = await upload.chooseFiles()
  if (typeof files === 'number' || files.length === 0) return
  await whilePicturesCome(events, async () => {
    const ids = await upload.uploadFiles(files)
    if (typeof ids === 'number') events.raise('zyl_onError', ids, c_oZylError.Level.Ordinary)
    else await whenLoaded(events, ids, take)
  })
}

/** The same with pictures from the web. They become part of the document where their server allows it, and otherwise stay there. */
export async function bringPicturesFrom(
  events: Pick<EventRegistry, 'raise'>,
  addresses: readonly string[],
  take: (ids: readonly string[]) => void,
): Promise<void> {
  await whilePicturesCome(events, async () => {
    const ids = await Promise.all(
      addresses.map(async address =>
        /^https?:/i.test(address) ? fetchPicture(address) : (keepPictureData(address) ?? address),
      ),
    )
    await whenLoaded(events, ids, take)
  })
}

/** Hands on the pictures that have come; when some have not, the user hears of it. */
export async function whenLoaded(
  events: Pick<EventRegistry, 'raise'>,
  ids: readonly string[],
  take: (ids: readonly string[]) => void,
): Promise<void> {
  await withinTime(new Promise<void>(resolve => imageLoader.load(ids, resolve)), longestPictureWait)
  const loaded = ids.filter(id => imageLoader.findImage(id) !== undefined)
  if (loaded.length < ids.length) events.raise('zyl_onError', PictureNotLoadedError, c_oZylError.Level.Ordinary)
  if (loaded.length > 0) take(loaded)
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
