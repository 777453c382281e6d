/**
 * Adds pictures from the user's device or from the web. If possible, they are stored in the document, so that their
 * files are not needed afterwards.
 */
import { c_oZylAsyncAction, c_oZylAsyncActionType } from '../base/constants/async-actions'
import { c_oZylError, type ErrorId } from '../base/constants/error-ids'
import { withinTime } from '../base/within-time'
import type { EventRegistry } from '../editor/event-registry'
import { imageLoader } from '../images/image-loader'
import { fetchPicture, keepPicture, keepPictureData, longestPictureWait } from '../images/user-pictures'

declare module '../editor/event-registry' {
  interface EngineEvents {
    /** Raised when a long action begins, with its `c_oZylAsyncActionType` and its `c_oZylAsyncAction`. */
    zyl_onStartAction: [kind: number, id: number]
    /** Raised when the action ends, with the same values as `zyl_onStartAction`. */
    zyl_onEndAction: [kind: number, id: number]
  }
}

const { PictureKindError, PictureNotLoadedError } = c_oZylError.ID

const action = [c_oZylAsyncActionType.BlockInteraction, c_oZylAsyncAction.Upload] as const

/** Runs `step` while the interface is blocked and shows that pictures are being loaded. */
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

/** Stores picture files in the document. Returns their ids, or the error if a file can't be read or isn't a picture. */
async function storePictures(files: readonly File[]): Promise<readonly string[] | ErrorId> {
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
}

/**
 * Lets the user choose pictures, and passes their ids to `receive` when they are loaded. Pictures that can't be loaded
 * are left out, and the user is told. If a file can't be read or isn't a picture, none are passed. Must be called while
 * the user's tap is handled.
 */
export async function bringPictures(
  events: Pick<EventRegistry, 'raise'>,
  receive: (ids: readonly string[]) => void,
  { severalFiles = false }: { readonly severalFiles?: boolean } = {},
): Promise<void> {
  const files = await choosePictures(severalFiles)
  if (files.length === 0) return
  await whilePicturesCome(events, async () => {
    const ids = await storePictures(files)
    if (typeof ids === 'number') events.raise('zyl_onError', ids, c_oZylError.Level.Ordinary)
    else await whenLoaded(events, ids, receive)
  })
}

/**
 * Loads pictures from web addresses or data URLs, and passes their ids to `receive`. They are stored in the document. If
 * a server doesn't allow that, the document refers to the picture's address instead.
 */
export async function bringPicturesFrom(
  events: Pick<EventRegistry, 'raise'>,
  addresses: readonly string[],
  receive: (ids: readonly string[]) => void,
): Promise<void> {
  await whilePicturesCome(events, async () => {
    const ids = await Promise.all(
      addresses.map(async address =>
        /^https?:/i.test(address) ? fetchPicture(address) : (keepPictureData(address) ?? address),
      ),
    )
    await whenLoaded(events, ids, receive)
  })
}

/** Passes the ids of the loaded pictures to `receive`. If some can't be loaded, the user is told. */
export async function whenLoaded(
  events: Pick<EventRegistry, 'raise'>,
  ids: readonly string[],
  receive: (ids: readonly string[]) => void,
): Promise<void> {
  await withinTime(new Promise<void>(resolve => imageLoader.load(ids, resolve)), longestPictureWait)
  const loaded = ids.filter(id => imageLoader.findImage(id) !== undefined)
  if (loaded.length < ids.length) events.raise('zyl_onError', PictureNotLoadedError, c_oZylError.Level.Ordinary)
  if (loaded.length > 0) receive(loaded)
}

/**
 * Opens the file chooser. Must be called while the user's tap is handled, otherwise phones refuse it. Some browsers
 * don't report that the user has cancelled, so the promise may never resolve.
 */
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
    // Web views lose track of a file chooser whose element is not in the page.
    document.body.append(input)
    input.click()
  })
}
