import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { ActionFlag, request, runAction } from '../document/actions'
import { currentSection } from '../document/commands/current-section'
import {
  addPageNumber,
  setDifferentFirstPage,
  setDifferentOddEven,
  setLinkToPrevious,
  type HeaderFooterKind,
} from '../document/commands/header-footer-commands'
import { applyLineNumbering, type SectionScope } from '../document/commands/line-numbering'
import { applyEndnoteSettings, applyFootnoteSettings } from '../document/commands/note-settings'
import { applyPageSetup, setSectionColumns, setStartNumber, type PageSetup } from '../document/commands/page-setup'
import { insertSectionBreak } from '../document/commands/section-break'
import type { Document } from '../document/document'
import { DocumentAction } from '../document/document-dfh'
import { changeTextWidths } from '../document/fields/contents-width'
import { addNote, type NoteKind } from '../document/fields/note-commands'
import type { LockedParts } from '../document/lock-checks'
import { getInterfaceProps, type HeaderFooterProps } from '../sections/header-footer-controller'
import {
  CLineNumbering,
  CNoteSettings,
  CPageMargins,
  CPageSize,
  CSectionColumns,
  type PageOrientation,
  type SectionType,
} from '../sections/section-settings'
import type { Jc } from '../text/props/paragraph-props'
import { WordEditor } from './word-editor'

/** Settings of the section at the cursor, as shown by the screens. Lengths are in mm. */
export interface SectionFormat {
  readonly width: number
  readonly height: number
  readonly orientation: PageOrientation
  readonly margins: Readonly<CPageMargins>
  readonly columns: Readonly<CSectionColumns>
  /** Undefined if the lines have no numbers. */
  readonly lineNumbers: Readonly<CLineNumbering> | undefined
  readonly footnotes: Readonly<CNoteSettings>
  readonly endnotes: Readonly<CNoteSettings>
  /** Settings of the header or footer that is being edited. Undefined while the main text is edited. */
  readonly header: HeaderFooterProps | undefined
}

const sectionQueries = {
  zyl_getSectionSettings(editor: WordEditor): SectionFormat {
    const { document } = editor
    const { settings, pageSize } = currentSection(document)
    const { orient } = new CPageSize().setDefaults().merge(settings.pgSz)
    return {
      ...pageSize,
      orientation: orient!,
      margins: new CPageMargins().setDefaults().merge(settings.pgMar),
      columns: new CSectionColumns().setDefaults().merge(settings.cols),
      lineNumbers: settings.lnNumType,
      footnotes: settings.footnotePr,
      endnotes: settings.endnotePr,
      header: getInterfaceProps(document.headersFooters),
    }
  },
}

const headersFooters: LockedParts = { headersFooters: true }

function changeHeaders({ document }: WordEditor, step: () => void): void {
  runAction(document, DocumentAction.HeaderFooter, step, headersFooters)
  // The command may have changed which header or footer is being edited.
  document.onLookChanged()
  request(document, ActionFlag.UpdateSelection | ActionFlag.UpdateInterface)
}

const sections: LockedParts = { sections: true }

function changeSections({ document }: WordEditor, step: () => void): void {
  runAction(document, DocumentAction.Sections, step, sections)
}

function changeWidths(editor: WordEditor, step: (document: Document) => void): void {
  const { document } = editor
  changeSections(editor, () => changeTextWidths(document, () => step(document)))
}

function addNoteAtCursor({ document }: WordEditor, kind: NoteKind, mark?: string): void {
  runAction(document, DocumentAction.Notes, () => addNote(document, kind, mark))
}

const sectionCommands = {
  HeadersAndFooters_DifferentFirstPage: (editor: WordEditor, isOn: boolean): void =>
    changeHeaders(editor, () => setDifferentFirstPage(editor.document, isOn)),
  HeadersAndFooters_DifferentOddandEvenPage: (editor: WordEditor, isOn: boolean): void =>
    changeHeaders(editor, () => setDifferentOddEven(editor.document, isOn)),
  HeadersAndFooters_LinkToPrevious: (editor: WordEditor, isOn: boolean): void =>
    changeHeaders(editor, () => setLinkToPrevious(editor.document, isOn)),
  /** Adds a page number to the header or footer of the page with the cursor, or aligns the one that is there. */
  zyl_addPageNumber: (editor: WordEditor, kind: HeaderFooterKind, alignment: Jc): void =>
    changeHeaders(editor, () => addPageNumber(editor.document, kind, alignment)),
  /** Sets the number of the section's first page. With -1, the numbers continue from the section before. */
  zyl_SetSectionStartPage: (editor: WordEditor, start: number): void =>
    changeSections(editor, () => setStartNumber(editor.document, start)),

  zyl_setPageSetup: (editor: WordEditor, setup: PageSetup): void =>
    changeWidths(editor, document => applyPageSetup(document, setup)),
  zyl_setColumns: (editor: WordEditor, columns: ConstructorParameters<typeof CSectionColumns>[0]): void =>
    changeWidths(editor, document => setSectionColumns(document, new CSectionColumns(columns))),
  /** Adds line numbers. If `settings` is undefined, the numbers are removed. */
  zyl_setLineNumbers: (
    editor: WordEditor,
    scope: SectionScope,
    settings?: ConstructorParameters<typeof CLineNumbering>[0],
  ): void =>
    changeSections(editor, () => applyLineNumbering(editor.document, scope, settings && new CLineNumbering(settings))),
  /** Ends the section at the cursor. `type` determines where the text after it begins. */
  zyl_addSectionBreak: (editor: WordEditor, type: SectionType): void =>
    changeSections(editor, () => insertSectionBreak(editor.document, type)),
  /** Inserts a footnote at the cursor. `mark` is shown instead of the number. */
  zyl_addFootnote: (editor: WordEditor, mark?: string): void => addNoteAtCursor(editor, 'footnote', mark),
  /** Inserts an endnote at the cursor. `mark` is shown instead of the number. */
  zyl_addEndnote: (editor: WordEditor, mark?: string): void => addNoteAtCursor(editor, 'endnote', mark),
  zyl_setNoteSettings(
    editor: WordEditor,
    kind: 'footnotes' | 'endnotes',
    settings: ConstructorParameters<typeof CNoteSettings>[0],
    toAll: boolean,
  ): void {
    const apply = kind === 'footnotes' ? applyFootnoteSettings : applyEndnoteSettings
    changeSections(editor, () => apply(editor.document, new CNoteSettings(settings), toAll))
  },
}

registerCommands(WordEditor, 'none', sectionQueries)
registerCommands(WordEditor, 'edit', sectionCommands)
declare module './word-editor' {
  interface WordEditor
    extends CommandMethods<typeof sectionQueries>, RestrictedCommandMethods<typeof sectionCommands> {}
}
