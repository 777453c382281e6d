import { AnnotationMode, type AnnotationModes } from './annotation-modes'
import { askText } from './page-dialogs'
import { elementById, onTap } from './page-elements'
import { textOf } from './page-texts'
import { core } from './pdf-library'
import type { ViewerApp } from './viewer-app'

export type PageState = 'opening' | 'reading' | 'editing' | 'failed'

/** Shows what belongs to `state`: elements name their states in `data-in`. */
export function showPageState(state: PageState): void {
  for (const element of document.querySelectorAll<HTMLElement>('[data-in]'))
    element.hidden = !element.dataset.in?.split(' ').includes(state)
}

/** Buttons with a `data-menu` open the menu of that id; the next touch closes it. */
export function connectMenus(): void {
  const menus = document.querySelectorAll<HTMLElement>('.menu')
  document.addEventListener('click', event => {
    const opener = event.target instanceof Element ? event.target.closest<HTMLElement>('[data-menu]') : null
    for (const menu of menus) menu.hidden = menu.id !== opener?.dataset.menu || !menu.hidden
  })
}

/** The buttons that change how the document is shown and edited; those that bring it to the app are the page's. */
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
    if (Number.isInteger(page) && page >= 1 && page <= viewer.pagesCount) viewer.currentPageNumber = page
  })
  onTap('firstPage', () => (viewer.currentPageNumber = 1))
  onTap('lastPage', () => (viewer.currentPageNumber = viewer.pagesCount))

  onTap('editorEdit', () => modes.startEditing())
  onTap('editorOK', () => modes.endEditing())
  onTap('editorUndo', () => app.annotations?.undo())
  onTap('editorRedo', () => app.annotations?.redo())
  eventBus.on('editingstateschanged', ({ details }: { details: Record<string, boolean> }) => {
    elementById('editorUndo', HTMLButtonElement).disabled = !details.hasSomethingToUndo
    elementById('editorRedo', HTMLButtonElement).disabled = !details.hasSomethingToRedo
  })

  const modeButtons = { editorFreeText: AnnotationMode.text, editorInk: AnnotationMode.ink } as const
  for (const [id, mode] of Object.entries({ ...modeButtons, editorHighlight: AnnotationMode.highlight })) {
    // A second tap leads back to moving and selecting.
    onTap(id, () => modes.change(modes.mode === mode ? AnnotationMode.stamp : mode))
    eventBus.on('annotationeditormodechanged', (event: { mode: number }) => {
      elementById(id, HTMLButtonElement).ariaPressed = String(event.mode === mode)
    })
  }
  eventBus.on('annotationeditormodechanged', (event: { mode: number }) =>
    showPageState(event.mode === AnnotationMode.none ? 'reading' : 'editing'),
  )
  connectAnnotationOptions(app)
}

interface AnnotationOptions {
  color: number
  colors: readonly string[]
  size?: { type: number; min: number; max: number; first: number }
}

const { AnnotationEditorParamsType: Parameter } = core
const penColors = ['#000000', '#d32f2f', '#1d5fd0', '#1b873f']
const optionsOfModes: ReadonlyMap<number, AnnotationOptions> = new Map<number, AnnotationOptions>([
  [
    AnnotationMode.text,
    {
      color: Parameter.FREETEXT_COLOR,
      colors: penColors,
      size: { type: Parameter.FREETEXT_SIZE, min: 8, max: 48, first: 16 },
    },
  ],
  [
    AnnotationMode.ink,
    {
      color: Parameter.INK_COLOR,
      colors: penColors,
      size: { type: Parameter.INK_THICKNESS, min: 1, max: 16, first: 3 },
    },
  ],
  [
    AnnotationMode.highlight,
    { color: Parameter.HIGHLIGHT_COLOR, colors: ['#FFFF98', '#53FFBC', '#80EBFF', '#FFCBE6', '#FF4F5F'] },
  ],
])

/** Colour and size of the annotation that is selected, or else of the next one. */
function connectAnnotationOptions({ eventBus }: ViewerApp): void {
  const panel = elementById('annotationOptions', HTMLDivElement)
  const colors = elementById('colors', HTMLDivElement)
  const size = elementById('annotationSize', HTMLInputElement)
  const values = new Map<number, unknown>()
  let options: AnnotationOptions | undefined

  const set = (type: number, value: unknown) =>
    eventBus.dispatch('switchannotationeditorparams', { source: panel, type, value })

  function show(): void {
    panel.hidden = options === undefined
    if (!options) return
    const chosen = String(values.get(options.color)).toLowerCase()
    colors.replaceChildren(
      ...options.colors.map(color => {
        const button = document.createElement('button')
        button.role = 'radio'
        button.ariaLabel = color
        button.ariaChecked = String(color.toLowerCase() === chosen)
        button.style.setProperty('--color', color)
        button.addEventListener('click', () => set(options!.color, color))
        return button
      }),
    )
    size.hidden = options.size === undefined
    if (options.size) {
      Object.assign(size, { min: options.size.min, max: options.size.max })
      size.value = String(values.get(options.size.type))
    }
  }

  eventBus.on('annotationeditorparamschanged', ({ details }: { details: readonly [number, unknown][] }) => {
    for (const [type, value] of details) values.set(type, value)
    show()
  })
  eventBus.on('annotationeditormodechanged', (event: { mode: number }) => {
    options = optionsOfModes.get(event.mode)
    show()
  })
  const setFirstSizes = () => {
    for (const { size: range } of optionsOfModes.values()) if (range) set(range.type, range.first)
  }
  eventBus.on('annotationeditorlayerrendered', setFirstSizes, { once: true })
  size.addEventListener('input', () => options?.size && set(options.size.type, size.valueAsNumber))
}
