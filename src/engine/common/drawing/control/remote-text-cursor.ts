import { CTextRun } from '../../../word/text/run/text-run'
import { decodeBase64 } from '../../base/base64'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { coEditing } from '../../base/co-editing/co-editing-manager'
import { objectRegistry } from '../../base/object-registry'
import type { GraphicObjectsController } from './controller'
import { getEditedText } from './text-target'

interface RemoteUser {
  readonly id: string
  readonly shortId: string
}

/**
 * Another user's cursor stands in the text of a drawing: `place` is the id of a run and a position there, as a record. Without one, his
 * cursor goes. `isShown`: his name shows beside it, unless nobody here writes in a drawing on a slide.
 */
export function showRemoteCursorInShapeText(
  controller: GraphicObjectsController | undefined,
  place: string | undefined,
  user: RemoteUser,
  isShown: boolean,
): void {
  const stream = new BinaryStreamReader(decodeBase64(place ?? '') ?? new Uint8Array())
  const container = objectRegistry.get(stream.readString())
  if (!controller || !(container instanceof CTextRun)) return coEditing.removeCursor(user.id)
  const position = Math.min(Math.max(stream.readInt32(), 0), container.elements.length)
  const isSeen = getEditedText(controller) !== undefined || controller.owner.hasDrawingLinks !== true
  coEditing.showCursor(user.id, {
    place: { container, position },
    shortId: user.shortId,
    isShown: isShown && isSeen,
  })
}
