import type { ColorContext } from '../../../common/drawing/format/colors'
import type { RGBA } from '../../../common/drawing/format/rgba'
import type { RendererBase } from '../../../common/graphics/renderer-base'
import type { CRunProps } from '../props/run-props'
import { setBrush } from './text-lines'

export interface LetterLook {
  readonly props: Readonly<CRunProps>
  readonly color: Readonly<RGBA>
  /** The colour says something about the text, and goes before the fill of its properties. */
  readonly isMarked?: boolean
  readonly colorContext: ColorContext
}

/** For letters with an outline or with many colours, which are painted as shapes. */
export interface LetterPainter {
  /** Takes the letters. */
  readonly letters: RendererBase
  /** Paints what it has taken, all at once: colours run through words. */
  paint(renderer: RendererBase): void
}

let create: (look: LetterLook) => LetterPainter | undefined = () => undefined

/** `painterFor` answers nothing for letters that a brush can draw. */
export function registerLetterPainter(painterFor: typeof create): void {
  create = painterFor
}

/** Gives the renderer the look of the letters that follow. With a painter, they go there. */
export function beginLetters(renderer: RendererBase, look: LetterLook): LetterPainter | undefined {
  renderer.setTextProps(look.props)
  setBrush(renderer, look.color)
  // Whoever wants the outlines of a text paints them later.
  return renderer.kind === 'textPath' ? undefined : create(look)
}
