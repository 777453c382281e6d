import { customSubtype } from '../../common/drawing/control/bullet-presets'
import { registerCommands, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { setBullet } from '../../common/editor/drawn-text-commands'
import { bringPictures, bringPicturesFrom } from '../../common/page/picture-upload'
import { addToParagraph } from '../../word/blocks/container-typing'
import { BreakKind } from '../../word/text/item-contract'
import { CRunBreak } from '../../word/text/run/simple-elements'
import { PresentationEditor } from './presentation-editor'

const commands = {
  /** A picture in place of bullets: from the address, or else from the device, to be called inside the user's tap. */
  zyl_setPictureBullet(editor: PresentationEditor, address?: string): Promise<void> {
    const set = ([imageId = '']: readonly string[]): void =>
      editor.formatTexts(text => setBullet(text, { type: 0, subtype: customSubtype, custom: { imageId } }))
    return address === undefined ? bringPictures(editor, set) : bringPicturesFrom(editor, [address], set)
  },

  /** Only a new line: there are neither pages nor columns. */
  zyl_addBreak(editor: PresentationEditor, kind: BreakKind): void {
    if (kind === BreakKind.Line) editor.changeTexts(text => addToParagraph(text, new CRunBreak(kind)))
  },
}

registerCommands(PresentationEditor, 'edit', commands)
declare module './presentation-editor' {
  interface PresentationEditor extends RestrictedCommandMethods<typeof commands> {}
}
