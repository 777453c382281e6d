/** Reads and changes the fonts of parts of the edited text. */
import { stepFontSize } from '../../../word/text/props/font-size-steps'
import type { CellColor } from '../../format/cell-colors'
import { type CellFont, CellUnderline, type CellVertAlign, FontScheme } from '../../format/cell-font'
import { validFontSize } from '../text/shown-font'
import type { CellTextEditor } from './cell-text-editor'
import { extractFragments, fontAt, replaceRuns, styledRun } from './editor-runs'
import { stateOf } from './editor-undo'

/** Values of the commands for text styles. null switches a style on or off. */
export interface TextStyles {
  /** Font name. */
  fn: string
  /** Font size in points. */
  fs: number
  /** Bold. */
  b: boolean | null
  /** Italic. */
  i: boolean | null
  /** Struck through. */
  s: boolean | null
  /** Underlined. */
  u: CellUnderline | null
  /** Superscript or subscript. */
  fa: CellVertAlign
  /** Text colour. */
  c: Readonly<CellColor>
  /** Changes to the next larger font size if true, and to the next smaller one if false. */
  changeFontSize: boolean
}

type Setters = {
  readonly [Command in keyof TextStyles]: (font: CellFont, value: TextStyles[Command]) => TextStyles[Command]
}

/**
 * Functions that change a property of a font. They return the value with which the other selected fonts are changed, so
 * that a switch such as bold has the same state in all of them.
 */
const setters: Setters = {
  fn(font, name) {
    font.scheme = FontScheme.none
    return (font.name = name)
  },
  fs: (font, size) => (font.size = size),
  b: (font, value) => (font.bold = value ?? !font.bold),
  i: (font, value) => (font.italic = value ?? !font.italic),
  s: (font, value) => (font.strike = value ?? !font.strike),
  u(font, value) {
    const hasNone = (font.underline ?? CellUnderline.none) === CellUnderline.none
    return (font.underline = value ?? (hasNone ? CellUnderline.single : CellUnderline.none))
  },
  fa: (font, align) => (font.vertAlign = align),
  c: (font, color) => (font.color = color),
  changeFontSize(font, isLarger) {
    font.size = stepFontSize(isLarger, validFontSize(font.size))
    return isLarger
  },
}

/** Changes one property of a font. Returns the value with which the same change is made to other fonts. */
export function setTextFormatProperty<Command extends keyof TextStyles>(
  font: CellFont,
  command: Command,
  value: TextStyles[Command],
): TextStyles[Command] {
  return setters[command](font, value)
}

/** Returns the fonts of the selected text or, without a selection, the font of the text that is typed next. */
export function selectedFonts(editor: CellTextEditor): readonly Readonly<CellFont>[] {
  const { start, end } = editor.selected
  if (start === end) return [editor.pendingFont ?? fontAt(editor.runs, editor.caret)]
  return extractFragments(editor.runs, start, end - start).map(({ font }) => font)
}

/**
 * Applies a style to the selected text or, without a selection, to the text that is typed next. A formula has a single
 * font, which isn't changed.
 */
export function applyTextStyle<Command extends keyof TextStyles>(
  editor: CellTextEditor,
  command: Command,
  value: TextStyles[Command],
): void {
  if (editor.isFormula) return
  const { start, end } = editor.selected
  if (start === end) {
    const font = selectedFonts(editor)[0]!.copy()
    setTextFormatProperty(font, command, value)
    editor.pendingFont = font.share()
    editor.history.endGroup()
    return editor.notify()
  }
  let applied = value
  const styled = extractFragments(editor.runs, start, end - start).map((run, index) => {
    const font = run.font.copy()
    const set = setTextFormatProperty(font, command, applied)
    // The first run decides whether a style is switched on or off.
    if (index === 0) applied = set
    return styledRun(run.text, font.share())
  })
  editor.history.record(stateOf(editor), undefined)
  editor.runs = replaceRuns(editor.runs, start, end - start, styled)
  editor.textChanged()
}
