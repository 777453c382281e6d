import { applyBulletPreset, customSubtype } from '../../common/drawing/control/bullet-presets'
import type { BulletChoice } from '../../common/drawing/control/interface-records'
import { CBullet } from '../../common/drawing/format/bullets'
import { registerCommands, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { bringPictures, bringPicturesFrom } from '../../common/page/picture-upload'
import { addToParagraph } from '../../word/blocks/container-typing'
import { changeIndentLevel, setParagraphAlignment, setParagraphBullet } from '../../word/blocks/format-commands'
import {
  setParagraphProperty,
  toggledAlignment,
  type ParagraphProperty,
  type ParagraphPropertyValue,
} from '../../word/blocks/paragraph-properties'
import { BreakKind } from '../../word/text/item-contract'
import type { Jc } from '../../word/text/props/paragraph-props'
import { CRunBreak } from '../../word/text/run/simple-elements'
import { bulletOfPreset } from '../model/list-presets'
import { PresentationEditor } from './presentation-editor'

/** Text on slides knows no pages, and no colour behind paragraphs. */
const propertiesOnSlides: ReadonlySet<ParagraphProperty> = new Set([
  ...(['alignment', 'leftIndent', 'rightIndent', 'firstLineIndent', 'rightToLeft'] as const),
  ...(['spaceBefore', 'spaceAfter', 'lineSpacing', 'exactLineHeight', 'leastLineHeight'] as const),
])

const commands = {
  zyl_setParagraphProperty(editor: PresentationEditor, name: ParagraphProperty, value: ParagraphPropertyValue): void {
    if (propertiesOnSlides.has(name)) editor.formatTexts(text => setParagraphProperty(text, name, value))
  },

  /** Pressing the alignment that is there takes it away. */
  zyl_toggleAlignment(editor: PresentationEditor, alignment: Jc): void {
    editor.formatTexts(text => setParagraphAlignment(text, toggledAlignment(text, alignment)))
  },

  /** A level up or down. */
  zyl_changeIndent(editor: PresentationEditor, increase: boolean): void {
    editor.changeTexts(text => changeIndentLevel(text, increase))
  },

  /** Bullets or numbers like "•" or "1."; an empty text takes them away. */
  zyl_setList(editor: PresentationEditor, preset: string): void {
    const choice = bulletOfPreset(preset)
    if (choice) editor.formatTexts(text => setBullet(text, choice))
  },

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

function setBullet(text: Parameters<typeof setParagraphBullet>[0], choice: BulletChoice): void {
  const bullet = new CBullet()
  applyBulletPreset(choice, bullet)
  setParagraphBullet(text, bullet)
}

registerCommands(PresentationEditor, 'edit', commands)
declare module './presentation-editor' {
  interface PresentationEditor extends RestrictedCommandMethods<typeof commands> {}
}
