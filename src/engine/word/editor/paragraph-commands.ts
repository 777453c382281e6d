import { registerCommands, type RestrictedCommandMethods } from '../../common/editor/command-table'
import type { CBlockContainer } from '../blocks/block-container'
import { visitMeant } from '../blocks/container-selection'
import { addToParagraph } from '../blocks/container-typing'
import {
  changeIndentLevel,
  setParagraphAlignment,
  setParagraphIndent,
  setParagraphShading,
  setParagraphSpacing,
} from '../blocks/format-commands'
import { runAction } from '../document/actions'
import { DocumentAction } from '../document/document-dfh'
import { setList } from '../document/list-presets'
import { setParagraphStyleByName, toggleParagraphAlign } from '../document/paragraph-style-commands'
import { currentText } from '../document/position-types'
import { acceptAllRevisions, rejectAllRevisions } from '../document/revision-commands'
import type { BreakKind } from '../text/item-contract'
import type { CParagraph } from '../text/paragraph/paragraph'
import {
  setBidi,
  setContextualSpacing,
  setKeepLines,
  setKeepNext,
  setPageBreakBefore,
  setWidowControl,
} from '../text/paragraph/paragraph-setters'
import { CParagraphSpacing, LineRule } from '../text/props/indent-spacing'
import type { Jc } from '../text/props/paragraph-props'
import { CRunBreak } from '../text/run/simple-elements'
import { shadingOf, type ColorValue } from './text-commands'
import { WordEditor } from './word-editor'

type Text = CBlockContainer

const flag = (set: (paragraph: CParagraph, isOn: boolean) => void) => {
  return (text: Text, isOn: boolean): void => visitMeant(text, held => set(held, isOn))
}

/** What the screens can change of paragraphs, by the names of `zyl_setParagraphProperty`. Lengths are in mm. */
const paragraphProperties = {
  alignment: (text: Text, alignment: Jc): void => setParagraphAlignment(text, alignment),
  leftIndent: (text: Text, Left: number): void => setParagraphIndent(text, { Left }),
  rightIndent: (text: Text, Right: number): void => setParagraphIndent(text, { Right }),
  firstLineIndent: (text: Text, FirstLine: number): void => setParagraphIndent(text, { FirstLine }),
  spaceBefore: (text: Text, Before: number): void =>
    setParagraphSpacing(text, new CParagraphSpacing({ Before, BeforeAutoSpacing: false })),
  spaceAfter: (text: Text, After: number): void =>
    setParagraphSpacing(text, new CParagraphSpacing({ After, AfterAutoSpacing: false })),
  /** A multiple of single spacing. */
  lineSpacing: (text: Text, Line: number): void =>
    setParagraphSpacing(text, new CParagraphSpacing({ Line, LineRule: LineRule.Auto })),
  exactLineHeight: (text: Text, Line: number): void =>
    setParagraphSpacing(text, new CParagraphSpacing({ Line, LineRule: LineRule.Exact })),
  leastLineHeight: (text: Text, Line: number): void =>
    setParagraphSpacing(text, new CParagraphSpacing({ Line, LineRule: LineRule.AtLeast })),
  keepLines: flag(setKeepLines),
  keepNext: flag(setKeepNext),
  pageBreakBefore: flag(setPageBreakBefore),
  widowControl: flag(setWidowControl),
  contextualSpacing: flag(setContextualSpacing),
  rightToLeft: flag(setBidi),
  /** Null takes it away. */
  background: (text: Text, color: ColorValue): void => setParagraphShading(text, shadingOf(color)),
}

type ParagraphProperties = typeof paragraphProperties
export type ParagraphProperty = keyof ParagraphProperties
type ParagraphPropertyValue = Parameters<ParagraphProperties[ParagraphProperty]>[1]

const paragraphCommands = {
  zyl_setParagraphProperty(editor: WordEditor, name: ParagraphProperty, value: ParagraphPropertyValue): void {
    const change: (text: Text, value: never) => void = paragraphProperties[name]
    runAction(editor.document, DocumentAction.FormatParagraphs, () => {
      Reflect.apply(change, undefined, [currentText(editor.document), value])
    })
  },

  /** Pressing the alignment that is there takes it away. */
  zyl_toggleAlignment(editor: WordEditor, alignment: Jc): void {
    toggleParagraphAlign(editor.document, alignment)
  },

  zyl_setParagraphStyle(editor: WordEditor, name: string): void {
    setParagraphStyleByName(editor.document, name, true)
  },

  zyl_changeIndent(editor: WordEditor, increase: boolean): void {
    runAction(editor.document, DocumentAction.FormatParagraphs, () =>
      changeIndentLevel(currentText(editor.document), increase),
    )
  },

  /** A list that begins like "•", "1.", "a)" or, over all levels, "1.1."; an empty text takes paragraphs out of theirs. */
  zyl_setList(editor: WordEditor, preset: string): void {
    runAction(editor.document, DocumentAction.FormatParagraphs, () => setList(editor.document, preset))
  },

  zyl_addBreak(editor: WordEditor, kind: BreakKind): void {
    runAction(editor.document, DocumentAction.InsertBreak, () =>
      addToParagraph(currentText(editor.document), new CRunBreak(kind)),
    )
  },

  zyl_AcceptAllChanges(editor: WordEditor): void {
    acceptAllRevisions(editor.document)
  },

  zyl_RejectAllChanges(editor: WordEditor): void {
    rejectAllRevisions(editor.document)
  },
}

registerCommands(WordEditor, 'edit', paragraphCommands)
declare module './word-editor' {
  interface WordEditor extends RestrictedCommandMethods<typeof paragraphCommands> {}
}
