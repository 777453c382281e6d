/** Commands for marking text and for blacking out. */
import { c_oZylAsyncAction } from '../../common/base/constants/async-actions'
import { c_oZylError } from '../../common/base/constants/error-ids'
import { millimetresPerPoint } from '../../common/base/constants/units'
import { removeSelection } from '../../common/drawing/control/text/text-commands'
import { getEditedText } from '../../common/drawing/control/text/text-target'
import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { isSelectionUse } from '../../word/blocks/container-selection'
import { CPdfAnnotation } from '../annotations/annotation'
import { addMarkup, addRedactMarks, type MarkupColor, type PageQuads } from '../annotations/markup-commands'
import { annotationToUiProperties, type AnnotationUiProperties } from '../annotations/ui-properties'
import { removeFromActive } from '../document/active-object'
import { turnInMillimetres } from '../document/page-transforms'
import { markingRight } from '../document/history-actions'
import { applyRedaction, blackOut } from '../document/redaction'
import type { FoundInFile } from '../file/text-search'
import { quadOf } from '../file/text-selection'
import { PdfAnnotationType } from '../module/pdf-codes'
import type { CPdfViewer } from '../viewer/pdf-viewer'
import { runLongAction } from './long-action'
import { PdfEditor } from './pdf-editor'

/** Annotation types by the names that the screens use. */
const markupTypes = {
  highlight: PdfAnnotationType.Highlight,
  underline: PdfAnnotationType.Underline,
  strikeout: PdfAnnotationType.StrikeOut,
} as const
type MarkupName = keyof typeof markupTypes

/** Returns the places of the text that is selected in a drawing, in points of the unrotated page. */
function selectedQuads(viewer: CPdfViewer): readonly PageQuads[] {
  const found = viewer.selectedText.flatMap(({ rect, transform }) => {
    const page = viewer.pageAt(rect.page)
    const back = page && turnInMillimetres(page).inverse()
    if (!back) return []
    const matrix = (transform?.copy() ?? turnInMillimetres(page)).multiply(back)
    const { x, y, width, height } = rect
    const corners = [y, y + height].flatMap(top => [x, x + width].map(left => [left, top] as const))
    const quad = corners.flatMap(corner => [matrix.mapX(...corner), matrix.mapY(...corner)])
    return [{ page: rect.page, quad: quad.map(length => length / millimetresPerPoint) }]
  })
  const pages = [...new Set(found.map(({ page }) => page))]
  return pages.map(page => ({ page, quads: found.flatMap(entry => (entry.page === page ? [entry.quad] : [])) }))
}

const unrestricted = {
  /** Whether the user may delete the selected objects or text. */
  canRemoveSelected(editor: PdfEditor): boolean {
    const { document } = editor
    const { current } = document.active
    if (current?.layer === 'fields') return Boolean(current.selectedText) && editor.permits('fillForm')
    return current !== undefined && editor.permits(current.layer === 'annotations' ? markingRight(document) : 'edit')
  },

  /** Whether the user may add marks. Permission to edit or to comment is enough. */
  canMark: (editor: PdfEditor): boolean => editor.permits(markingRight(editor.document)),

  /** Deletes the selected annotation or drawings, or the text that is selected in them. */
  zyl_removeSelected(editor: PdfEditor): void {
    if (!editor.canRemoveSelected()) return
    const { current } = editor.document.active
    if (current?.layer === 'fields') return current.remove('backwards')
    const text = getEditedText(editor.drawings)
    if (text && isSelectionUse(text)) removeSelection(editor.drawings)
    else if (editor.drawings.selectedDrawings.length > 0) editor.zyl_removeSelectedDrawings()
    else removeFromActive(editor.document, 'backwards')
  },

  /** Returns the properties of the selected annotation, or undefined if none is selected. */
  zyl_getSelectedAnnotation(editor: PdfEditor): AnnotationUiProperties | undefined {
    const { current } = editor.document.active
    return current instanceof CPdfAnnotation ? annotationToUiProperties(current) : undefined
  },

  /** Whether the selected object is a redaction mark. Content under such marks is removed when they are applied. */
  isRedactionMarkSelected(editor: PdfEditor): boolean {
    const { current } = editor.document.active
    return current instanceof CPdfAnnotation && current.type === PdfAnnotationType.Redact
  },

  /**
   * Marks the selected text and clears the selection. Returns false if no text is selected. In a drawing, a highlight
   * becomes a property of the text.
   */
  zyl_addMarkup(editor: PdfEditor, type: MarkupName, color: MarkupColor): boolean {
    const edited = getEditedText(editor.drawings)
    if (edited && isSelectionUse(edited) && type === 'highlight') {
      const { r, g, b } = color
      editor.zyl_setTextProperty('highlight', [r, g, b])
      return true
    }
    const selected = edited ? selectedQuads(editor.viewer) : (editor.viewer.file?.selectionQuads ?? [])
    const added = addMarkup(editor.document, markupTypes[type], color, selected)
    if (added.length > 0) editor.viewer.file?.clearSelection()
    return added.length > 0
  },

  /**
   * Lets the user mark text by moving a finger over it: once if `isOneShot` is set, else until this is called without a
   * type.
   */
  zyl_setMarkupTool(editor: PdfEditor, type?: MarkupName, color?: MarkupColor, isOneShot = false): void {
    editor.textTool = type && color ? { kind: 'markup', type: markupTypes[type], color, isOneShot } : undefined
  },
}

function redactFound({ document, viewer }: PdfEditor, all: boolean): void {
  const { file, search } = viewer
  if (all) for (const { index } of document.pages) file?.readText(index)
  const current = search.current ? [search.current] : []
  const found: readonly FoundInFile[] = all ? document.pages.flatMap(({ index }) => search.on(index)) : current
  const pages = new Map<number, (readonly number[])[]>()
  for (const { page, boxes } of found) pages.set(page, [...(pages.get(page) ?? []), ...boxes.map(quadOf)])
  addRedactMarks(
    document,
    Array.from(pages, ([page, quads]) => ({ page, quads })),
  )
}

/** Runs a redaction. Reports an error and returns false if it fails. */
function runRedaction(editor: PdfEditor, step: () => Promise<boolean>): Promise<boolean> {
  return runLongAction(editor, c_oZylAsyncAction.Redact, step).catch((cause: unknown) => {
    editor.raise('zyl_onInternalFailure', cause)
    editor.reportError(c_oZylError.ID.FileNotWrittenError)
    return false
  })
}

const changes = {
  /**
   * Lets the user mark what will be blacked out, by moving a finger over text or an area: once if `isOneShot` is set,
   * else until the mode is turned off.
   */
  zyl_setRedactionMode(editor: PdfEditor, isOn: boolean, isOneShot = false): void {
    editor.textTool = isOn ? { kind: 'redaction', isOneShot } : undefined
  },

  /** Removes the selected text from the file. Returns false if no text is selected, or if the text can't be removed. */
  zyl_blackOutSelected(editor: PdfEditor): Promise<boolean> {
    const { file } = editor.document
    const selected = file?.selectionQuads ?? []
    file?.clearSelection()
    return runRedaction(editor, () => blackOut(editor.document, selected))
  },

  /** Adds redaction marks to the current search result, or to all results. */
  zyl_redactFound(editor: PdfEditor, all: boolean): void {
    redactFound(editor, all)
  },

  /**
   * Removes everything under redaction marks from the file. Returns false if there are no marks, or if the content
   * can't be removed.
   */
  zyl_applyRedaction(editor: PdfEditor): Promise<boolean> {
    return runRedaction(editor, () => applyRedaction(editor.document))
  },
}

// The unrestricted commands check the right themselves, because it depends on the selection.
registerCommands(PdfEditor, 'none', unrestricted)
registerCommands(PdfEditor, 'edit', changes)
declare module './pdf-editor' {
  interface PdfEditor extends CommandMethods<typeof unrestricted>, RestrictedCommandMethods<typeof changes> {}
}
