/*
 * Offers scripts the operations on a whole document: reaching its headers, notes and forms,
 * exporting and counting its text, and inserting, replacing or updating content. Arguments from
 * scripts have unknown types, so methods test them first and answer with null, false or a default
 * where they don't fit. Edits then run inside `change`, which is given the objects they touch.
 * Insertions go to the text that currently holds the cursor, which needn't be the main text, and
 * elements made for another document pass through `broughtOver` before they are inserted. Access
 * to single items comes from the inherited content class, which sees the document as a plain
 * container.
 */
import { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { checkScriptTime } from '../../common/base/script-limits'
import { CJsonReader } from '../../common/json/json-reader'
import { readJson } from '../../common/json/read-json'
import { writeJson } from '../../common/json/write-json'
import { writeDocument, writeText } from '../../common/json/text/document'
import { isRecord } from '../../common/scripting/script-values'
import { getCurrentParagraph } from '../blocks/container-cursor'
import { isSelectionEmpty, isSelectionUse, visitTargets } from '../blocks/container-selection'
import { removeSelectedText } from '../blocks/enter-and-delete'
import { insertAtCursor } from '../blocks/fragment-insertion'
import { getDirectParagraphProps, getDirectTextProps } from '../blocks/property-queries'
import { replaceFoundText } from '../blocks/replace-found-text'
import { CSelectedFragment } from '../blocks/selected-fragment'
import { sideOf } from '../document/commands/header-footer-commands'
import { isClosedToTyping } from '../document/control-rights'
import type { Document } from '../document/document'
import { drawnTexts } from '../document/document-texts'
import { textEntryOf } from '../document/field-edits'
import { contentsGallery, isOfFigures } from '../document/fields/contents-tables'
import { layOutContents, recomputeFields } from '../document/fields/update-fields'
import { currentText } from '../document/position-types'
import { CDocumentSearch } from '../document/search/document-search'
import { readReplacementCodes } from '../document/search/replacement-codes'
import { DocumentStatistics } from '../editor/document-information'
import { layOutAll } from '../layout/relayout'
import { paragraphsOf } from '../blocks/container-selection'
import type { CBlockContainer } from '../blocks/block-container'
import { Table } from '../tables/table'
import type { BlockElement } from '../text/block-element'
import { CParagraph } from '../text/paragraph/paragraph'
import { CParagraphDrawing } from '../text/floating/paragraph-drawing'
import { elementBehind } from '../text/cursor/text-walk'
import type { TextField } from '../text/fields/field-manager'
import { FieldKind } from '../text/fields/instruction-rows'
import { runsOf } from '../text/paragraph/paragraph-content'
import { setAllPr } from '../text/paragraph/paragraph-setters'
import { getText } from '../text/paragraph/paragraph-text'
import { ReviewType } from '../text/props/review-info'
import { setRunProps } from '../text/run/run-formatting'
import { StyleType } from '../text/styles/style-props'
import { asNumber, textOr, wrapAll, type ApiObject } from './api-object'
import { ApiCustomProperties } from './custom-properties'
import { ApiDocumentContent, isForeign, blocksToAdd } from './document-content'
import { ApiDocumentVisitor } from './document-visitor'
import { insertEquation } from './equation'
import { clearForms, formsOf } from './forms'
import { keepDocumentSelection } from './held-cursor'
import { CMarkdownHtmlExporter } from './markdown-html-exporter'
import { createList, type ApiNumberingLevel } from './numbering-level'
import { getCommentsReport, getReviewReport } from './reports'
import { change, scriptEditing } from './script-change'
import { ApiTableStyle } from './table-style'
import { replaceDrawing, selectedGraphics, setWatermark } from './text-drawing'

const headerSlots = { default: 'default', first: 'first', even: 'even' } as const
/** Options for text that is counted. List numbers aren't typed by the user. */
const written = { includeNumbering: false }

/** Text document with its main text, for scripts. */
export class ApiDocument extends ApiDocumentContent {
  protected override readonly kindName = 'document'

  /**
   * The base class knows the element only as a block container. The cast holds as long as this
   * class is created for a document and not for another text.
   */
  private get document(): Document {
    return this.element as Document
  }

  GetHeader(section: unknown, kind?: unknown): ApiDocumentContent | null {
    return this.part('header', section, kind)
  }

  GetFooter(section: unknown, kind?: unknown): ApiDocumentContent | null {
    return this.part('footer', section, kind)
  }

  /**
   * Returns the header or footer that a section shows, which can be that of an earlier section. Returns an empty one if
   * there is none, and null if there is no such section.
   */
  private part(type: 'header' | 'footer', index: unknown, kind: unknown): ApiDocumentContent | null {
    const { document } = this
    // An index that isn't a number means the first section. For a number without a section, the
    // empty object keeps the destructuring from throwing, and the result is null.
    const sectionIndex = asNumber(index) ?? 0
    const { section } = document.sections.entries[sectionIndex] ?? {}
    // Any kind other than 'first' and 'even' means the default slot, also when the argument is
    // left out.
    const slot = kind === 'first' ? headerSlots.first : kind === 'even' ? headerSlots.even : headerSlots.default
    if (!section) return null
    const known = document.sections.findPart(sectionIndex, sideOf[type], slot)
    // A part found for the section wins. Otherwise the script's editing state supplies a draft, so
    // that the script still gets a text to fill. If there are no drafts either, the result is
    // null.
    const text = known?.content ?? scriptEditing().headerDrafts?.textFor(document, section, type, slot)
    return text ? new ApiDocumentContent(text) : null
  }

  /** Returns the text of each footnote. Scripts use the paragraphs of these texts as targets of references. */
  GetFootnotes(): readonly ApiDocumentContent[] {
    return this.document.footnotes.notes.map(note => new ApiDocumentContent(note))
  }

  GetEndnotes(): readonly ApiDocumentContent[] {
    return this.document.endnotes.notes.map(note => new ApiDocumentContent(note))
  }

  GetForms(): readonly ApiObject[] {
    return wrapAll(formsOf(this.document))
  }

  GetCustomProperties(): ApiCustomProperties {
    return new ApiCustomProperties(this.document)
  }

  GetTableStyle(name: unknown): ApiTableStyle | null {
    const { styles } = this.document
    const style = styles.get(typeof name === 'string' ? styles.findIdByName(name) : undefined)
    // The lookup by name doesn't ask for a kind of style, so a paragraph style could be found too.
    // The check keeps it from being wrapped as a table style.
    return style?.type === StyleType.Table ? new ApiTableStyle(style) : null
  }

  CreateList(preset?: unknown): ApiNumberingLevel | null {
    return createList(this.document, preset)
  }

  ToMarkdown(): string {
    return new CMarkdownHtmlExporter().toMarkdown(this.document)
  }

  ToHtml(keepTags?: unknown): string {
    return new CMarkdownHtmlExporter({ keepTags: keepTags === true }).toHtml(this.document)
  }

  Visit(hooks: unknown): void {
    new ApiDocumentVisitor(hooks).visit(this.document)
  }

  GetCommentsReport(): object {
    return getCommentsReport(this.document)
  }

  GetReviewReport(): object {
    return getReviewReport(this.document)
  }

  /**
   * Inserts new content at the cursor or in place of the selection. Elements that are already in the document are left
   * out. Those of another document bring their styles and lists along.
   */
  InsertContent(content: unknown, isInline?: unknown, options?: unknown): boolean {
    const { document } = this
    const text = currentText(document)
    const blocks = (Array.isArray(content) ? content : []).flatMap(item => blocksToAdd(item, text))
    // Having nothing to insert counts as success. This covers a `content` that isn't an array and
    // one whose elements are all in the document already.
    if (blocks.length === 0) return true
    if (!getCurrentParagraph(text)) return false
    const keepsTextOnly = isRecord(options) && options['KeepTextOnly'] === true
    return change([text], false, () => {
      // Must be read before the selection is removed, since the removal can change the paragraph
      // and run in which the cursor stands.
      const [paragraphLook, textLook] = [getDirectParagraphProps(text), getDirectTextProps(text)]
      const elements = broughtOver(blocks, text, document)
      if (isSelectionUse(text)) removeSelectedText(text)
      // The new paragraphs and runs take on the direct formatting of the place where they are
      // inserted. A look that is undefined leaves the formatting as it came.
      if (keepsTextOnly) {
        for (const paragraph of paragraphsOf({ content: elements })) {
          if (paragraphLook) setAllPr(paragraph, paragraphLook)
          if (textLook) for (const run of runsOf(paragraph)) setRunProps(run, textLook)
        }
      }
      const fragment = new CSelectedFragment()
      // Only the last element of inline content is added with false: three elements get true,
      // true, false, and a single one gets false. Without `isInline`, each element gets true.
      elements.forEach((element, i) => fragment.add(element, isInline !== true || i < elements.length - 1))
      fragment.linkElements()
      return insertAtCursor(fragment, text)
    })
  }

  /** Replaces all matches that may be changed. Returns false if there are no matches. */
  SearchAndReplace(settings: unknown): boolean {
    const { document } = this
    // Case matters unless the script passes false for `matchCase`. Settings that aren't a record
    // leave the search string undefined, which ends in false below.
    const { searchString, replaceString, matchCase } = isRecord(settings) ? settings : {}
    if (typeof searchString !== 'string' || searchString === '') return false
    const text = readReplacementCodes(textOr(replaceString, ''))
    return keepDocumentSelection(document, () => {
      const search = new CDocumentSearch(document, () => {})
      search.begin({ text: searchString, matchCase: matchCase !== false })
      try {
        // All matches are collected before the first one is replaced. Replacing "a" with "aa"
        // therefore ends, because the new text isn't searched again.
        const found = search.findAll()
        for (const match of found) {
          // The loop runs outside the script's own code, so a long list of matches has to check
          // the time limit itself.
          checkScriptTime()
          const paragraph = match.start.run.paragraph
          // Text that a tracked change has marked as removed stays as it is. The element at the
          // start of the match decides for the whole match.
          const isRemoved = elementBehind(match.start)?.run.reviewType === ReviewType.Removed
          if (!paragraph || isRemoved || isClosedToTyping(match.start)) continue
          // Each match is a change of its own that names only the run where the match starts.
          change([match.start.run], undefined, () => replaceFoundText(textEntryOf(document), match, text))
        }
        // Tells whether anything was found, not whether it was replaced. The result is true even
        // if each match was skipped.
        return found.length > 0
      } finally {
        // Also runs when the time check or a replacement throws, so the search doesn't stay open.
        search.end()
      }
    })
  }

  InsertWatermark(text?: unknown, isDiagonal?: unknown): boolean {
    return change([], false, () => setWatermark(this.document, textOr(text, 'WATERMARK'), isDiagonal === true))
  }

  UpdateTablesOfContents(isOfPagesOnly?: unknown): boolean {
    const { document } = this
    const inControls = document.content.some(({ controls }) =>
      controls.some(({ settings }) => settings.docPart?.gallery === contentsGallery),
    )
    const tables = this.contents(false)
    // If there are no table fields, the controls decide. A control of the contents gallery without
    // such a field gives false, while a document with neither goes on to `update` with an empty
    // list.
    return (tables.length > 0 || !inControls) && this.update(tables, isOfPagesOnly)
  }

  UpdateTablesOfFigures(isOfPagesOnly?: unknown): boolean {
    return this.update(this.contents(true), isOfPagesOnly)
  }

  private contents(ofFigures: boolean): readonly TextField[] {
    const { document } = this
    // Tables of contents and of figures share one kind of field, so `isOfFigures` tells them apart
    // and each field falls into just one of the two groups. Fields in headers and footers are left
    // out. A field without a paragraph passes the last test.
    return document.fields.fields.filter(
      field =>
        field.instruction.kind === FieldKind.Toc &&
        isOfFigures(document, field) === ofFigures &&
        field.paragraph?.parent?.getHeaderFooterKind() === undefined,
    )
  }

  private update(fields: readonly TextField[], isOfPagesOnly: unknown): boolean {
    const { document } = this
    // The empty array drops fields without a paragraph, so `change` gets only paragraphs that
    // exist.
    const paragraphs = fields.flatMap(({ paragraph }) => paragraph ?? [])
    return change(paragraphs, false, () => {
      if (isOfPagesOnly === true) layOutContents(document, fields)
      else recomputeFields(document, fields)
      return true
    })
  }

  override ToJSON(...flags: readonly unknown[]): string {
    // The flags are known only by their position. ToJSON(true, false, true) turns on `textPr` and
    // `theme`, turns off `paraPr` and leaves the other options undefined.
    const [textPr, paraPr, theme, sectPr, numbering, styles] = flags.map(flag => flag === true)
    const options = { textPr, paraPr, theme, sectPr, numbering, styles }
    return writeJson(writer => writeDocument(writer, this.document, options))
  }

  ClearAllForms(): boolean {
    const forms = formsOf(this.document)
    change(forms, undefined, () => clearForms(forms))
    return true
  }

  /** Returns the selected drawings, and those in the selected text. */
  GetSelectedDrawings(): readonly ApiObject[] {
    const { document } = this
    // A set, because a drawing can be selected itself and also stand in the selected text. It is
    // returned once.
    const graphics = new Set<object>(selectedGraphics(document))
    const text = currentText(document)
    if (isSelectionUse(text) && !isSelectionEmpty(text)) {
      visitTargets(text, paragraph => {
        for (const run of runsOf(paragraph)) {
          const [start, end] = run.getSelectedRange(paragraph.applyToAll)
          // The end of the range is exclusive: a range from 2 to 5 covers the elements 2, 3 and 4.
          for (const element of run.elements.slice(start, end)) {
            if (element instanceof CParagraphDrawing && element.graphic) graphics.add(element.graphic)
          }
        }
      })
    }
    return wrapAll([...graphics])
  }

  ReplaceDrawing(old: unknown, next: unknown, takesPlace?: unknown): boolean {
    // Anything that isn't a wrapped drawing becomes undefined here, so both arguments are checked
    // before the change begins.
    const [before, after] = [old, next].map(drawing => (isDrawing(drawing) ? drawing.element : undefined))
    if (!before || !after) return false
    return change([before], false, () => replaceDrawing(before, after, takesPlace === true))
  }

  GetStatistics(): object {
    const { document } = this
    const statistics = new DocumentStatistics()
    // Texts inside drawings count as well as the main text, and all of them add to the same
    // statistics.
    for (const text of [document, ...drawnTexts(document)]) {
      for (const paragraph of paragraphsOf(text)) statistics.add(getText(paragraph, written))
    }
    // The number of pages depends on the layout, so the whole document is laid out before it is
    // read.
    layOutAll(document)
    return {
      PageCount: document.getPageCount(),
      WordsCount: statistics.words,
      ParagraphCount: statistics.paragraphs,
      SymbolsCount: statistics.symbols,
      SymbolsWSCount: statistics.symbolsWithBlanks,
    }
  }

  /** Inserts an equation at the cursor, or after the selection. */
  InsertEquation(text?: unknown, format?: unknown): boolean {
    const content = currentText(this.document)
    const paragraph = getCurrentParagraph(content, { inSelection: 'last' })
    // Without a paragraph at the cursor the result is false and no change is started.
    return paragraph !== undefined && change([paragraph], false, () => insertEquation(() => content, text, format))
  }
}

/** Returns the elements, with copies instead of those that were created for another document. */
function broughtOver(
  elements: readonly BlockElement[],
  text: CBlockContainer,
  document: Document,
): readonly BlockElement[] {
  const foreign = elements.filter(element => isForeign(element, text))
  if (foreign.length === 0) return elements
  // Writing the elements as JSON and reading them back creates copies that belong to the target
  // document. Numbering and styles are written too, since the target may lack them.
  const json = writeJson(writer => writeText(writer, foreign, { numbering: true, styles: true }))
  const copiedContent = readJson(new CJsonReader({ document }), json)
  const copies = Array.isArray(copiedContent)
    ? copiedContent.filter(item => item instanceof CParagraph || item instanceof Table)
    : []
  // Keeps the order of the elements. If the second and third of three are foreign, the result is
  // the first element, then the first copy, then the second. This relies on the copies coming back
  // in the order in which they were written. A foreign element for which no copy is left is
  // dropped.
  return elements.flatMap(element => (foreign.includes(element) ? (copies.shift() ?? []) : element))
}

/**
 * Tests for null before using `in`, which would throw on it, as `typeof null` is 'object' too.
 */
function isDrawing(value: unknown): value is ApiObject<GraphicObjectBase> {
  return typeof value === 'object' && value !== null && 'element' in value && value.element instanceof GraphicObjectBase
}
