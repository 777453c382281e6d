import type { ViewerApp } from './viewer-app'

/**
 * Numbers by which the library knows its annotation modes. The mode determines what happens when a page is touched. In
 * `stamp` mode, annotations can be selected, moved, changed and removed.
 */
export const AnnotationMode = { none: 0, text: 3, highlight: 9, stamp: 13, ink: 15 } as const

/** Highlight colours, by the names used in the library's texts. */
export const highlightColors = {
  yellow: '#FFFF98',
  green: '#53FFBC',
  blue: '#80EBFF',
  pink: '#FFCBE6',
  red: '#FF4F5F',
}

/** App store whose version of the app has web views that scroll the page when a finger should draw. */
const CHANNEL_WITH_INK_LOCK = 'velmar'

/** Switches between reading and the different ways of annotating. Does nothing if the document can't be annotated. */
export class AnnotationModes {
  readonly #app: ViewerApp

  constructor(app: ViewerApp) {
    this.#app = app
    // Sent when the user touches an annotation of a different kind than the current mode creates.
    app.eventBus.on('switchannotationeditormode', (request: { mode: number }) => this.#switchTo(request))
  }

  get mode(): number {
    // The type declaration describes the values that can be set, not the one that is returned.
    return Number(this.#app.viewer.annotationEditorMode)
  }

  startEditing(): void {
    this.change(AnnotationMode.stamp)
  }

  endEditing(): void {
    this.finishOpenAnnotations()
    // When the library redraws pages, it returns the focus to the annotation that had it, and starts editing it. (For
    // form fields, `keepFieldFocus` does this.)
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
    this.change(AnnotationMode.none)
  }

  change(mode: number): void {
    if (this.mode === AnnotationMode.ink) this.finishOpenAnnotations()
    this.#switchTo({ mode })
  }

  /** Finishes everything that is being written or drawn on any page. Empty annotations are removed. */
  finishOpenAnnotations(): void {
    const { annotations, viewer } = this.#app
    annotations?.commitOrRemove()
    for (let page = 0; page < viewer.pagesCount; page++) annotations?.getLayer(page)?.commitOrRemove()
  }

  /** Finishes open annotations for saving, but lets the user continue writing a text. */
  finishSoFar(): void {
    const text = document.activeElement
    const isWriting = text instanceof HTMLElement && text.isContentEditable
    const writtenId = isWriting ? text.closest('.freeTextEditor')?.id : undefined
    const caret = isWriting ? document.getSelection()?.getRangeAt(0).cloneRange() : undefined
    this.finishOpenAnnotations()
    const editor = writtenId === undefined ? undefined : this.#app.annotations?.getEditor(writtenId)
    if (!editor || !caret) return
    editor.enterInEditMode()
    document.getSelection()?.removeAllRanges()
    document.getSelection()?.addRange(caret)
  }

  #switchTo(request: { mode: number }): void {
    if (this.#app.annotations) this.#app.viewer.annotationEditorMode = request
  }
}

/** Sets whether fingers draw on the pages instead of scrolling them. Only has an effect in one app store's version. */
export function lockInkScroll(container: HTMLElement, channel: string, isLocked: boolean): void {
  if (channel === CHANNEL_WITH_INK_LOCK) container.style.touchAction = isLocked ? 'none' : ''
}
