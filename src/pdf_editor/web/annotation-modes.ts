import type { ViewerApp } from './viewer-app'

/**
 * What touching a page does, in the library's numbers. In `stamp` mode annotations can be selected, moved, changed and
 * removed.
 */
export const AnnotationMode = { none: 0, text: 3, highlight: 9, stamp: 13, ink: 15 } as const

/** By the names that the library's texts have for them. */
export const highlightColors = {
  yellow: '#FFFF98',
  green: '#53FFBC',
  blue: '#80EBFF',
  pink: '#FFCBE6',
  red: '#FF4F5F',
}

/** The app store whose web views scroll where a finger should draw. */
const CHANNEL_WITH_INK_LOCK = 'velmar'

/** Switches between reading and the ways of annotating. Without an annotatable document nothing happens. */
export class AnnotationModes {
  readonly #app: ViewerApp

  constructor(app: ViewerApp) {
    this.#app = app
    // Somebody touched an annotation of another kind than the one being made.
    app.eventBus.on('switchannotationeditormode', (wanted: { mode: number }) => this.#switchTo(wanted))
  }

  get mode(): number {
    // The declaration gives what can be set, not what is answered.
    return Number(this.#app.viewer.annotationEditorMode)
  }

  startEditing(): void {
    this.change(AnnotationMode.stamp)
  }

  endEditing(): void {
    this.finishOpenAnnotations()
    // When the library draws pages anew, it gives the focus back to an annotation that had it, which is then edited.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
    this.change(AnnotationMode.none)
  }

  change(mode: number): void {
    if (this.mode === AnnotationMode.ink) this.finishOpenAnnotations()
    this.#switchTo({ mode })
  }

  /** Keeps what is being written or drawn on any page; what is empty goes. */
  finishOpenAnnotations(): void {
    const { annotations, viewer } = this.#app
    annotations?.commitOrRemove()
    for (let page = 0; page < viewer.pagesCount; page++) annotations?.getLayer(page)?.commitOrRemove()
  }

  /** The same for a save that comes meanwhile: a text that is being written goes on. */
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

  #switchTo(wanted: { mode: number }): void {
    if (this.#app.annotations) this.#app.viewer.annotationEditorMode = wanted
  }
}

/** While `isLocked`, fingers draw on the pages instead of scrolling them. */
export function lockInkScroll(container: HTMLElement, channel: string, isLocked: boolean): void {
  if (channel === CHANNEL_WITH_INK_LOCK) container.style.touchAction = isLocked ? 'none' : ''
}
