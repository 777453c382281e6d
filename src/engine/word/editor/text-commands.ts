import { registerCommands, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { isSelectionUse } from '../blocks/container-selection'
import { addToParagraph } from '../blocks/container-typing'
import { changeFontSize, clearFormatting } from '../blocks/format-commands'
import { runAction } from '../document/actions'
import { DocumentAction } from '../document/document-dfh'
import { addText } from '../document/document-typing'
import { addMergeFormatToRefField } from '../document/fields/update-fields'
import { insertText, type InsertTextOptions } from '../document/insert-text'
import { currentText } from '../document/position-types'
import { CDocColor } from '../text/props/doc-color'
import { CShading, ShdClear } from '../text/props/shading-border-measure'
import { allFonts } from '../text/props/run-fonts'
import { HighlightNone, VertAlign, type RunPropsRequest } from '../text/props/run-props'
import { CTextPrItem } from '../text/run/text-pr-item'
import { WordEditor } from './word-editor'

/** A colour as red, green and blue; null is the automatic one. */
export type ColorValue = readonly [red: number, green: number, blue: number] | null

function colorOf(value: ColorValue): CDocColor {
  const [r, g, b] = value ?? [0, 0, 0]
  return new CDocColor({ r, g, b, Auto: value === null })
}

/** Null hides the shading of a style. */
export function shadingOf(value: ColorValue): CShading {
  const [r, g, b] = value ?? [255, 255, 255]
  return new CShading({ Value: ShdClear, Fill: new CDocColor({ r, g, b, Auto: value === null }) })
}

const flag = (name: 'Bold' | 'Italic' | 'Underline') => {
  return (isOn: boolean): RunPropsRequest => ({ [name]: isOn })
}

/** Text has only one of the two at a time. */
const either = (name: 'Strikeout' | 'DStrikeout' | 'Caps' | 'SmallCaps', other: typeof name) => {
  return (isOn: boolean): RunPropsRequest => ({ [name]: isOn, ...(isOn && { [other]: false }) })
}

/** What the screens can change of the look of text, by the names of `zyl_setTextProperty`. Sizes in points, lengths in mm. */
const textProperties = {
  bold: flag('Bold'),
  italic: flag('Italic'),
  underline: flag('Underline'),
  strikeout: either('Strikeout', 'DStrikeout'),
  doubleStrikeout: either('DStrikeout', 'Strikeout'),
  allCaps: either('Caps', 'SmallCaps'),
  smallCaps: either('SmallCaps', 'Caps'),
  fontName: (name: string): RunPropsRequest => ({ RFonts: allFonts(name) }),
  fontSize: (size: number): RunPropsRequest => ({ FontSize: size, FontSizeCS: size }),
  color: (color: ColorValue): RunPropsRequest => ({ Color: colorOf(color), Unifill: null }),
  /** Null takes it away. */
  highlight: (color: ColorValue): RunPropsRequest => ({ Highlight: color ? colorOf(color) : HighlightNone }),
  superscript: (isOn: boolean): RunPropsRequest => ({ VertAlign: isOn ? VertAlign.SuperScript : VertAlign.Baseline }),
  subscript: (isOn: boolean): RunPropsRequest => ({ VertAlign: isOn ? VertAlign.SubScript : VertAlign.Baseline }),
  letterSpacing: (spacing: number): RunPropsRequest => ({ Spacing: spacing }),
  position: (height: number): RunPropsRequest => ({ Position: height }),
}

export type TextProperty = keyof typeof textProperties

const textCommands = {
  zyl_setTextProperty(editor: WordEditor, name: TextProperty, value: boolean | number | string | ColorValue): void {
    const toRequest: (value: never) => RunPropsRequest = textProperties[name]
    const given: RunPropsRequest = Reflect.apply(toRequest, undefined, [value])
    const { document } = editor
    runAction(document, DocumentAction.FormatText, () => {
      addToParagraph(currentText(document), new CTextPrItem(given))
      if (isSelectionUse(currentText(document))) addMergeFormatToRefField(document)
    })
  },

  /** One step up or down. */
  zyl_changeFontSize(editor: WordEditor, increase: boolean): void {
    runAction(editor.document, DocumentAction.FormatText, () => changeFontSize(currentText(editor.document), increase))
  },

  zyl_clearFormatting(editor: WordEditor): void {
    runAction(editor.document, DocumentAction.FormatText, () => clearFormatting(currentText(editor.document)))
  },

  zyl_enterText(editor: WordEditor, text: string | readonly number[]): boolean {
    return addText(editor.document, text)
  },

  zyl_insertText(editor: WordEditor, text: string, options?: InsertTextOptions): boolean {
    return insertText(editor.document, text, options)
  },
}

registerCommands(WordEditor, 'edit', textCommands)
declare module './word-editor' {
  interface WordEditor extends RestrictedCommandMethods<typeof textCommands> {}
}
