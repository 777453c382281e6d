import { customSubtype } from '../../common/drawing/control/commands/bullet-presets'
import { registerCommands, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { setBullet } from '../../common/editor/drawn-text-commands'
import { bringPictures, bringPicturesFrom } from '../../common/page/picture-upload'
import { addToParagraph } from '../../word/blocks/container-typing'
import { BreakKind } from '../../word/text/item-contract'
import { CRunBreak } from '../../word/text/run/simple-elements'
import { PresentationEditor } from './presentation-editor'

const commands = {
  /**
   * Uses a picture as the bullet of the selected paragraphs. It comes from `address`, or else from the device. Without
   * an address, this must be called while a tap is handled.
   */
  zyl_setPictureBullet(editor: PresentationEditor, address?: string): Promise<void> {
    const set = ([imageId = '']: readonly string[]): void =>
      editor.formatTexts(text => setBullet(text, { type: 0, subtype: customSubtype, custom: { imageId } }))
    return address === undefined ? bringPictures(editor, set) : bringPicturesFrom(editor, [address], set)
  },

  /** Inserts a line break. Page and column breaks are ignored, because slides have neither. */
  zyl_addBreak(editor: PresentationEditor, kind: BreakKind): void {
    if (kind === BreakKind.Line) editor.changeTexts(text => addToParagraph(text, new CRunBreak(kind)))
  },
}

registerCommands(PresentationEditor, 'edit', commands)
declare module './presentation-editor' {
  interface PresentationEditor extends RestrictedCommandMethods<typeof commands> {}
}
