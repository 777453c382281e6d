import { applyBulletPreset } from '../drawing/control/commands/bullet-presets'
import type { GraphicObjectsController } from '../drawing/control/controller'
import type { BulletChoice } from '../drawing/control/commands/interface-records'
import { formatTexts, runTextCommand } from '../drawing/control/text/text-commands'
import { CBullet } from '../drawing/format/bullets'
import { rgbColor } from '../drawing/format/colors'
import { solidFill, solidFillFromRgb } from '../drawing/format/fills'
import { fromInterfaceColor, zyl_CColor } from '../drawing/format/interface-colors'
import { bulletOfPreset } from '../../slide/model/list-presets'
import type { CBlockContainer } from '../../word/blocks/block-container'
import { visitTargets } from '../../word/blocks/container-selection'
import { addToParagraph } from '../../word/blocks/container-typing'
import {
  changeFontSize,
  changeIndentLevel,
  setParagraphAlignment,
  setParagraphBullet,
} from '../../word/blocks/format-commands'
import {
  setParagraphProperty,
  toggledAlignment,
  type ParagraphProperty,
  type ParagraphPropertyValue,
} from '../../word/blocks/paragraph-properties'
import { requestFor, type TextProperty, type TextPropertyValue } from '../../word/blocks/text-properties'
import { adaptIndentToBullet } from '../../word/text/paragraph/bullet-indent'
import type { Jc } from '../../word/text/props/paragraph-props'
import type { RunPropsRequest } from '../../word/text/props/run-props'
import { CTextPrItem } from '../../word/text/run/text-pr-item'
import { registerCommands } from './command-table'
import type { CommandRight, EditorBase } from './editor-base'

/** Commands that format text in drawings, on slides and on PDF pages. */
export interface DrawnTextCommands {
  /** Formats the selected text, the text at the cursor, or all text in the selected drawings. */
  zyl_setTextProperty(name: TextProperty, value: TextPropertyValue): void
  /** Changes the font size by one step. */
  zyl_changeFontSize(increase: boolean): void
  zyl_setParagraphProperty(name: ParagraphProperty, value: ParagraphPropertyValue): void
  /** Sets the alignment, or removes it if the paragraphs already have it. */
  zyl_toggleAlignment(alignment: Jc): void
  /** Changes the indentation by one level. */
  zyl_changeIndent(increase: boolean): void
  /** Sets bullets or numbers, given by an example such as "•" or "1.". An empty string removes them. */
  zyl_setList(preset: string): void
}

type DrawnTextEditor = EditorBase & { readonly drawings: GraphicObjectsController | undefined }

function format({ drawings }: DrawnTextEditor, change: (text: CBlockContainer) => void): void {
  if (drawings) formatTexts(drawings, change)
}

/** Converts a text property to run properties. In drawings, the colours of text are those of drawings. */
export function requestInDrawing(name: TextProperty, value: TextPropertyValue): RunPropsRequest {
  if (name === 'highlight') {
    return {
      HighlightColor: Array.isArray(value) ? rgbColor(value[0], value[1], value[2]) : null,
      Highlight: null,
      Shd: null,
    }
  }
  if (name !== 'color') return requestFor(name, value)
  if (value instanceof zyl_CColor) return { Unifill: solidFill(fromInterfaceColor(value)) }
  return { Unifill: Array.isArray(value) ? solidFillFromRgb(value[0], value[1], value[2]) : null, Color: null }
}

/** Paragraph properties that text in drawings supports. It has no page breaks and no colour behind paragraphs. */
const propertiesInDrawings: ReadonlySet<ParagraphProperty> = new Set([
  ...(['alignment', 'leftIndent', 'rightIndent', 'firstLineIndent', 'rightToLeft'] as const),
  ...(['spaceBefore', 'spaceAfter', 'lineSpacing', 'exactLineHeight', 'leastLineHeight'] as const),
])

export function setBullet(text: CBlockContainer, choice: BulletChoice): void {
  const bullet = new CBullet()
  applyBulletPreset(choice, bullet)
  setParagraphBullet(text, bullet)
}

const commands: { readonly [Name in keyof DrawnTextCommands]: (editor: DrawnTextEditor, ...args: never[]) => void } = {
  zyl_setTextProperty(editor, name: TextProperty, value: TextPropertyValue) {
    const request = requestInDrawing(name, value)
    format(editor, text => addToParagraph(text, new CTextPrItem(request)))
  },

  zyl_changeFontSize(editor, increase: boolean) {
    format(editor, text => changeFontSize(text, increase))
  },

  zyl_setParagraphProperty(editor, name: ParagraphProperty, value: ParagraphPropertyValue) {
    if (propertiesInDrawings.has(name)) format(editor, text => setParagraphProperty(text, name, value))
  },

  zyl_toggleAlignment(editor, alignment: Jc) {
    format(editor, text => setParagraphAlignment(text, toggledAlignment(text, alignment)))
  },

  zyl_changeIndent(editor, increase: boolean) {
    if (editor.drawings) runTextCommand(editor.drawings, text => changeIndentLevel(text, increase))
  },

  zyl_setList(editor, preset: string) {
    const choice = bulletOfPreset(preset)
    if (!choice) return
    format(editor, text => {
      setBullet(text, choice)
      visitTargets(text, adaptIndentToBullet)
    })
  },
}

/** Adds the commands to an editor. `right` is 'none' if the drawings themselves check whether they may be changed. */
export function registerDrawnTextCommands<Editor extends DrawnTextEditor>(
  editorClass: { readonly prototype: Editor },
  right: CommandRight = 'edit',
): void {
  registerCommands(editorClass, right, commands)
}
