/*
 * Paints letters through their outlines if they have a visible text outline or a fill that a plain
 * brush can't show. Loading the module registers a function that returns a painter for such text
 * and undefined for other text. The painter collects the letters in a `TextPathDrawer` and draws
 * them only in `paint`, so a gradient can run through a whole word.
 */
import { registerLetterPainter, type LetterLook, type LetterPainter } from '../../../word/text/drawing/letter-painter'
import { setBrush } from '../../../word/text/drawing/text-lines'
import type { CRunProps } from '../../../word/text/props/run-props'
import type { RendererBase } from '../../graphics/renderer-base'
import { isVisible } from '../../graphics/shape-painter'
import type { ColorContext } from '../format/colors'
import { CGradientFillSpec, CPictureFillSpec } from '../format/fills'
import { hasSpecialFill, withColor } from './text-fill'
import { TextPathDrawer } from './text-path-drawer'

registerLetterPainter(look => (isSpecial(look) ? new OutlinedLetters(look) : undefined))

/**
 * Marked text gets a single colour, so its own gradient, pattern or picture doesn't count. A
 * visible outline still does.
 */
function isSpecial({ props, isMarked }: LetterLook): boolean {
  return isVisible(props.TextOutline?.fill) || (!isMarked && hasSpecialFill(props))
}

class OutlinedLetters implements LetterPainter {
  readonly letters = new TextPathDrawer()
  private readonly context: ColorContext

  constructor({ props, color, isMarked, colorContext }: LetterLook) {
    const { R: red, G: green, B: blue, A: alpha } = color
    this.context = colorContext
    this.letters.beginCommand('document')
    this.letters.setTextProps(isMarked ? withColor(props, { red, green, blue, alpha }) : turningWithText(props))
    setBrush(this.letters, color)
  }

  paint(renderer: RendererBase): void {
    // Ends the command that the constructor began. The letters must be in `letters` by then, as
    // `finished` is read next.
    this.letters.endCommand()
    renderer.saveState()
    renderer.setIntegerGrid(false)
    for (const item of this.letters.finished?.source ?? []) item.draw(renderer, this.context)
    renderer.setDashPattern([])
    renderer.restoreState()
  }
}

/**
 * Returns text properties whose gradient or picture rotates with the text. A fill that stays upright would need the
 * rotation of the text on the page, which isn't known here.
 */
function turningWithText(props: Readonly<CRunProps>): Readonly<CRunProps> {
  const spec = props.TextFill ?? props.Unifill
  const { fill } = spec ?? {}
  const canStay = fill instanceof CGradientFillSpec || fill instanceof CPictureFillSpec
  if (!spec || !canStay || fill.rotWithShape !== false) return props
  // The fill, its specification and the properties are each copied before they change, so the text
  // keeps its own settings. The result goes into `TextFill`, which takes precedence over
  // `Unifill`.
  const [turning, turningFill, changed] = [fill.copy(), spec.copy(), props.copy()]
  turning.rotWithShape = true
  turningFill.fill = turning
  changed.TextFill = turningFill
  return changed.share()
}
