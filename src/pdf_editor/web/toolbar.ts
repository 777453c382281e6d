/*
 * Turns taps on the page's buttons into calls on the viewer and the annotation modes. The taps
 * don't update the page number, the disabled buttons or the pressed buttons themselves. These
 * follow the events on the viewer's event bus, so they stay right if something else causes the
 * change. Menus work separately, through a single click listener on the whole document.
 */
import { AnnotationMode, type AnnotationModes } from './annotation-modes'
import { askText } from './page-dialogs'
import { elementById, onTap } from './page-elements'
import { showPageState } from './page-state'
import { textOf } from './page-texts'
import type { ViewerApp } from './viewer-app'

/** Connects the buttons that open menus. The menu's id is in the button's `data-menu`. The next tap closes the menu. */
export function connectMenus(): void {
  // This list is static, so the menus must be in the page before this runs.
  const menus = document.querySelectorAll<HTMLElement>('.menu')
  document.addEventListener('click', event => {
    const opener = event.target instanceof Element ? event.target.closest<HTMLElement>('[data-menu]') : null
    // Without an opener, the id is undefined and each menu is hidden. With one, its own menu is
    // toggled and the others are hidden, so a second tap on the same button closes the menu.
    for (const menu of menus) menu.hidden = menu.id !== opener?.dataset.menu || !menu.hidden
  })
}

const modeButtons = {
  editorFreeText: AnnotationMode.text,
  editorInk: AnnotationMode.ink,
  editorHighlight: AnnotationMode.highlight,
}

/**
 * Connects the buttons for viewing and editing the document. The buttons that send it to the app are connected by the
 * page.
 */
export function connectToolbar(app: ViewerApp, modes: AnnotationModes): void {
  const { eventBus, viewer } = app
  const pageNumber = elementById('pageNumber', HTMLButtonElement)
  const showPageNumber = () => (pageNumber.textContent = `${viewer.currentPageNumber} / ${viewer.pagesCount}`)
  eventBus.on('pagesinit', showPageNumber)
  eventBus.on('pagechanging', showPageNumber)
  onTap('pageNumber', async () => {
    const page = Number(
      await askText(textOf('pageNumber'), { type: 'number', value: String(viewer.currentPageNumber) }),
    )
    // Number turns undefined or letters into NaN and an empty input into 0. Like 2.5 or a page
    // after the last one, these leave the current page unchanged.
    if (Number.isInteger(page) && page >= 1 && page <= viewer.pagesCount) viewer.currentPageNumber = page
  })
  onTap('firstPage', () => (viewer.currentPageNumber = 1))
  onTap('lastPage', () => (viewer.currentPageNumber = viewer.pagesCount))

  onTap('editorEdit', () => modes.startEditing())
  onTap('editorOK', () => modes.endEditing())
  // The annotations are looked up at each tap, because they are undefined until a document
  // provides them.
  onTap('editorUndo', () => app.annotations?.undo())
  onTap('editorRedo', () => app.annotations?.redo())
  eventBus.on('editingstateschanged', ({ details }: { details: Record<string, boolean> }) => {
    elementById('editorUndo', HTMLButtonElement).disabled = !details.hasSomethingToUndo
    elementById('editorRedo', HTMLButtonElement).disabled = !details.hasSomethingToRedo
  })

  for (const [id, mode] of Object.entries(modeButtons)) {
    // A second tap returns to moving and selecting annotations.
    onTap(id, () => modes.change(modes.mode === mode ? AnnotationMode.stamp : mode))
    eventBus.on('annotationeditormodechanged', (event: { mode: number }) => {
      elementById(id, HTMLButtonElement).ariaPressed = String(event.mode === mode)
    })
  }
  // Stamp mode counts as editing here, as only the mode none shows the reading state.
  eventBus.on('annotationeditormodechanged', (event: { mode: number }) =>
    showPageState(event.mode === AnnotationMode.none ? 'reading' : 'editing'),
  )
}
