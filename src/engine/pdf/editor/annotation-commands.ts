/** Marking text, and blacking out. */
import { c_oZylAsyncAction } from '../../common/base/constants/async-actions'
import { c_oZylError } from '../../common/base/constants/error-ids'
import { millimetresPerPoint } from '../../common/base/constants/units'
import { removeSelection } from '../../common/drawing/control/text-commands'
import { getEditedText } from '../../common/drawing/control/text-target'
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

/** As the screens name them. */
const markupTypes = {
  highlight: PdfAnnotationType.Highlight,
  underline: PdfAnnotationType.Underline,
  strikeout: PdfAnnotationType.StrikeOut,
} as const
export type MarkupName = keyof typeof markupTypes

// Their rights are checked with each step
/** Those of the text that is selected in a drawing, in points of the unturned page. */
function selectedQuads(viewer: CPdfViewer): readonly PageQuads[] {
  const found = viewer.selectedText.flatMap(({ rect, transform }) => {
    const page = viewer.pageAt(rect.page)
    const back = page && turnInMillimetres(page).inverse()
    if (!back) return []
    const way = (transform?.copy() ?? turnInMillimetres(page)).multiply(back)
    const { x, y, width, height } = rect
    const corners = [y, y + height].flatMap(top => [x, x + width].map(left => [left, top] as const))
    const quad = corners.flatMap(corner => [way.mapX(...corner), way.mapY(...corner)])
    return [{ page: rect.page, quad: quad.map(length => length / millimetresPerPoint) }]
  })
  const pages = [...new Set(found.map(({ page }) => page))]
  return pages.map(page => ({ page, quads: found.flatMap(entry => (entry.page === page ? [entry.quad] : [])) }))
}

const queries = {
  /** Whether the user may take away what is selected on the pages. */
  canRemoveSelected(editor: PdfEditor): boolean {
    const { document } = editor
    const { current } = document.active
    if (current?.layer === 'fields') return Boolean(current.selectedText) && editor.permits('fillForm')
    return current !== undefined && editor.permits(current.layer === 'annotations' ? markingRight(document) : 'edit')
  },

  /** Whoever may edit the file or comment on it can do so. */
  canMark: (editor: PdfEditor): boolean => editor.permits(markingRight(editor.document)),

  /** The annotation or the drawings that are selected, or what is selected in a text of theirs. */
  zyl_removeSelected(editor: PdfEditor): void {
    if (!editor.canRemoveSelected()) return
    const { current } = editor.document.active
    if (current?.layer === 'fields') return current.remove('backwards')
    const text = getEditedText(editor.drawings)
    if (text && isSelectionUse(text)) removeSelection(editor.drawings)
    else if (editor.drawings.selectedDrawings.length > 1) editor.zyl_removeSelectedDrawings()
    else removeFromActive(editor.document, 'backwards')
  },

  /** Undefined unless an annotation is selected. */
  zyl_getSelectedAnnotation(editor: PdfEditor): AnnotationUiProperties | undefined {
    const { current } = editor.document.active
    return current instanceof CPdfAnnotation ? annotationToUiProperties(current) : undefined
  },

  /** What is selected will be taken away once that is confirmed. */
  isRedactionMarkSelected(editor: PdfEditor): boolean {
    const { current } = editor.document.active
    return current instanceof CPdfAnnotation && current.type === PdfAnnotationType.Redact
  },

  /** Marks the selected text, which is selected no more. False when there is none. In drawings, a highlight belongs to their text. */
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

  /** From now on a finger marks the text that it goes over: once, or until this is called without a type. */
  zyl_setMarkupTool(editor: PdfEditor, type?: MarkupName, color?: MarkupColor, isOneShot = false): void {
    editor.textTool = type && color ? { kind: 'markup', type: markupTypes[type], color, isOneShot } : undefined
  },
}

function redactFound({ document, viewer }: PdfEditor, all: boolean): void {
  const { search } = viewer
  const current = search.current ? [search.current] : []
  const found: readonly FoundInFile[] = all ? document.pages.flatMap(({ index }) => search.on(index)) : current
  const pages = new Map<number, (readonly number[])[]>()
  for (const { page, boxes } of found) pages.set(page, [...(pages.get(page) ?? []), ...boxes.map(quadOf)])
  addRedactMarks(
    document,
    Array.from(pages, ([page, quads]) => ({ page, quads })),
  )
}

/** False for what has failed. */
function runRedaction(editor: PdfEditor, step: () => Promise<boolean>): Promise<boolean> {
  return runLongAction(editor, c_oZylAsyncAction.Redact, step).catch((cause: unknown) => {
    editor.raise('zyl_onInternalFailure', cause)
    editor.reportError(c_oZylError.ID.FileNotWrittenError)
    return false
  })
}

const changes = {
  /** While it is on, a finger marks what will be taken away: text, or else an area. Once, or until this is called again. */
  zyl_setRedactionMode(editor: PdfEditor, isOn: boolean, isOneShot = false): void {
    editor.textTool = isOn ? { kind: 'redaction', isOneShot } : undefined
  },

  /** The selected text is gone from the file afterwards. False when there is none. */
  zyl_blackOutSelected(editor: PdfEditor): Promise<boolean> {
    const { file } = editor.document
    const selected = file?.selectionQuads ?? []
    file?.clearSelection()
    return runRedaction(editor, () => blackOut(editor.document, selected))
  },

  /** Marks the place that the search has come to, or all that it has found. */
  zyl_redactFound(editor: PdfEditor, all: boolean): void {
    redactFound(editor, all)
  },

  /** What is marked is gone from the file afterwards. False when nothing was. */
  zyl_applyRedaction(editor: PdfEditor): Promise<boolean> {
    return runRedaction(editor, () => applyRedaction(editor.document))
  },
}

registerCommands(PdfEditor, 'none', queries)
registerCommands(PdfEditor, 'edit', changes)
declare module './pdf-editor' {
  interface PdfEditor extends CommandMethods<typeof queries>, RestrictedCommandMethods<typeof changes> {}
}
