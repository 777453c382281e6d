/*
 * Lets plugins read the data of selected embedded objects and replace the content, picture and
 * size of one of them. `find` supplies the drawings of an editor, so the same methods serve
 * different editors. An update with a picture address first has the picture brought in, and only
 * then looks up the object and changes it in one command.
 */
import { isRecord, textMember } from '../base/read-member'
import { runObjectsCommand } from '../drawing/control/commands/command-protocol'
import type { GraphicObjectsController } from '../drawing/control/controller'
import { refitGroup } from '../drawing/control/commands/grouping'
import { getOwnerDrawings, getSelectedDrawings } from '../drawing/control/selection/selection'
import type { CEmbeddedObjectShape } from '../drawing/objects/embedded-object'
import { bringPicturesFrom } from '../page/picture-upload'
import { embeddedObjectsIn } from '../plugins/embedded-objects'
import type { EditorBase } from './editor-base'
import type { PluginMethods } from './plugin-commands'

/**
 * Returns the plugin methods for embedded documents, workbooks and equations of other programs, which a plugin can open
 * in its own editor.
 */
export function embeddedObjectMethods<Editor extends EditorBase>(
  find: (editor: Editor) => GraphicObjectsController | undefined,
): PluginMethods<Editor> {
  return {
    queries: {
      /** Returns the data of the selected embedded objects. */
      getEmbeddedObjects(editor) {
        const controller = find(editor)
        const selected = controller ? getSelectedDrawings(controller) : []
        // A drawing can contribute no object or several, so the result needn't have one entry per
        // selected drawing.
        return selected.flatMap(embeddedObjectsIn).map(object => object.getHostData())
      },
    },
    edits: {
      /**
       * Replaces the content and picture of an object. `update` can have `data`, `imageUrl`, `width` and `height` in
       * mm, `pixelWidth` and `pixelHeight`.
       */
      async updateEmbeddedObject(editor, internalId, update) {
        if (!isRecord(update)) return false
        // Stays false unless the command runs and returns true, so a missing object or a refused
        // change is reported to the plugin as false.
        let isDone = false
        // The object and the right to edit are looked up in here, not before, because the document
        // can change while the picture is being brought in.
        const change = ([imageUrl]: readonly string[]): void => {
          const controller = find(editor)
          const drawings = controller ? getOwnerDrawings(controller) : []
          const object = drawings.flatMap(embeddedObjectsIn).find(({ id }) => id === internalId)
          if (!controller || !object || !editor.permits('edit')) return
          const step = (): void => {
            object.update(readUpdate(object, update, imageUrl))
            // Comes after the update, because the group has to fit the object's new size.
            if (object.group) refitGroup(object.group)
          }
          isDone = runObjectsCommand(controller, step, [object]) === true
        }
        const address = textMember(update, 'imageUrl')
        // Without an address there is nothing to wait for. The empty list leaves `imageUrl`
        // undefined, so no picture is passed on.
        if (address === undefined) change([])
        else await bringPicturesFrom(editor, [address], change)
        return isDone
      },
    },
  }
}

/**
 * Builds the update from unchecked plugin values. Data, picture and size are left out entirely if
 * they aren't given, instead of being passed as undefined.
 */
function readUpdate(
  { props }: CEmbeddedObjectShape,
  update: Readonly<Record<string, unknown>>,
  imageUrl: string | undefined,
): Parameters<CEmbeddedObjectShape['update']>[0] {
  // Accepts finite positive numbers only: 20.5 is kept, while 0, -3, NaN, Infinity and the text
  // "20" count as not given.
  const length = (name: string): number | undefined => {
    const value = update[name]
    return typeof value === 'number' && value > 0 && value < Infinity ? value : undefined
  }
  const data = textMember(update, 'data')
  const [width, height] = [length('width'), length('height')]
  // Width and height apply only as a pair, so a width of 50 without a height changes neither. Each
  // pixel size falls back on its own to the object's present one, or to 0 if it has none.
  return {
    ...(data !== undefined && { data }),
    ...(imageUrl !== undefined && { imageUrl }),
    ...(width !== undefined && height !== undefined && { width, height }),
    pixelWidth: length('pixelWidth') ?? props.pixelSize?.width ?? 0,
    pixelHeight: length('pixelHeight') ?? props.pixelSize?.height ?? 0,
  }
}
