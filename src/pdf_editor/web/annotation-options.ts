import { AnnotationMode, highlightColors } from './annotation-modes'
import { elementById } from './page-elements'
import { type TextKey, textOf } from './page-texts'
import { core } from './pdf-library'
import type { ViewerApp } from './viewer-app'

interface AnnotationOptions {
  color: number
  /** Colours by the keys of their names. */
  colors: Readonly<Partial<Record<TextKey, string>>>
  size?: { type: number; min: number; max: number; first: number }
}

const { AnnotationEditorParamsType: Parameter } = core
const penColors = { black: '#000000', red: '#d32f2f', blue: '#1d5fd0', green: '#1b873f' }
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
  [AnnotationMode.highlight, { color: Parameter.HIGHLIGHT_COLOR, colors: highlightColors }],
])

/**
 * Connects the controls for colour and size. They change the selected annotation, or the next one if none is selected.
 */
export function connectAnnotationOptions({ eventBus }: ViewerApp): void {
  const panel = elementById('annotationOptions', HTMLDivElement)
  const colors = elementById('colors', HTMLDivElement)
  const size = elementById('annotationSize', HTMLInputElement)
  const values = new Map<number, unknown>()
  let options: AnnotationOptions | undefined

  /**
   * Sets a value and remembers it. The library reports the values of selected annotations, but not those for the next
   * one.
   */
  function set(type: number, value: unknown): void {
    eventBus.dispatch('switchannotationeditorparams', { source: panel, type, value })
    values.set(type, value)
    showValues()
  }

  /**
   * Updates the existing buttons instead of creating new ones. A tap that ends the writing of a text changes values
   * before it becomes a click, which needs the same button.
   */
  function showValues(): void {
    if (!options) return
    const chosen = String(values.get(options.color)).toLowerCase()
    for (const button of colors.querySelectorAll('button')) {
      button.ariaChecked = String(button.value.toLowerCase() === chosen)
    }
    if (options.size) size.value = String(values.get(options.size.type))
  }

  function createColorButton(type: number, name: string, color: string): HTMLButtonElement {
    const button = document.createElement('button')
    button.role = 'radio'
    button.ariaLabel = textOf(name as TextKey)
    button.value = color
    button.style.setProperty('--color', color)
    button.addEventListener('click', () => set(type, color))
    return button
  }

  eventBus.on('annotationeditormodechanged', ({ mode }: { mode: number }) => {
    options = optionsOfModes.get(mode)
    panel.hidden = options === undefined
    if (!options) return
    const { color, colors: choices, size: range } = options
    colors.replaceChildren(...Object.entries(choices).map(([name, choice]) => createColorButton(color, name, choice)))
    size.hidden = range === undefined
    if (range) Object.assign(size, { min: range.min, max: range.max })
    showValues()
  })
  eventBus.on('annotationeditorparamschanged', ({ details }: { details: readonly [number, unknown][] }) => {
    for (const [type, value] of details) values.set(type, value)
    showValues()
  })
  const setFirstSizes = () => {
    for (const { size: range } of optionsOfModes.values()) if (range) set(range.type, range.first)
  }
  eventBus.on('annotationeditorlayerrendered', setFirstSizes, { once: true })
  size.addEventListener('input', () => options?.size && set(options.size.type, size.valueAsNumber))
}
