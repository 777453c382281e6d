import { CTextRun } from '../../../../word/text/run/text-run'
import { decodeBase64 } from '../../../base/base64'
import { BinaryStreamReader } from '../../../base/binary-stream-reader'
import { coEditing } from '../../../base/co-editing/co-editing-manager'
import { objectRegistry } from '../../../base/object-registry'
import type { GraphicObjectsController } from '../controller'
import { getEditedText } from './text-target'

interface RemoteUser {
  readonly id: string
  readonly shortId: string
}

/**
 * Stores where another user's cursor is in the text of a drawing. `encodedPlace` is a record with the id of a run and a
 * position in it. Without a place, the cursor is removed. `isShown` asks for the user's name beside it, on slides only
 * while text of a drawing is edited here.
 */
export function showRemoteCursorInShapeText(
  controller: GraphicObjectsController | undefined,
  encodedPlace: string | undefined,
  user: RemoteUser,
  isShown: boolean,
): void {
  const stream = new BinaryStreamReader(decodeBase64(encodedPlace ?? '') ?? new Uint8Array())
  const container = objectRegistry.get(stream.readString())
  if (!controller || !(container instanceof CTextRun)) return coEditing.removeCursor(user.id)
  const position = Math.min(Math.max(stream.readInt32(), 0), container.elements.length)
  const isSeen = getEditedText(controller) !== undefined || controller.owner.hasDrawingLinks !== true
  coEditing.showCursor(user.id, {
    textPosition: { container, position },
    shortId: user.shortId,
    isShown: isShown && isSeen,
  })
}
