import type { ColorContext } from '../../../common/drawing/format/colors'
import type { RGBA } from '../../../common/drawing/format/rgba'
import type { RendererBase } from '../../../common/graphics/renderer-base'
import type { CRunProps } from '../props/run-props'
import { setBrush } from './text-lines'

export interface LetterLook {
  readonly props: Readonly<CRunProps>
  readonly color: Readonly<RGBA>
  /** Whether the colour has a meaning of its own, such as a tracked change. It then overrides the fill in `props`. */
  readonly isMarked?: boolean
  readonly colorContext: ColorContext
}

/** Paints letters with an outline or with several colours. They are drawn as shapes. */
export interface LetterPainter {
  /** Renderer that collects the letters. */
  readonly letters: RendererBase
  /** Paints all collected letters at once, so that colours can run through whole words. */
  paint(renderer: RendererBase): void
}

let create: (look: LetterLook) => LetterPainter | undefined = () => undefined

/** Sets the function that creates painters. It returns undefined for letters that a brush can draw. */
export function registerLetterPainter(painterFor: typeof create): void {
  create = painterFor
}

/** Sets the appearance of the letters that follow. If a painter is returned, the letters have to be drawn with it. */
export function beginLetters(renderer: RendererBase, look: LetterLook): LetterPainter | undefined {
  renderer.setTextProps(look.props)
  setBrush(renderer, look.color)
  // A renderer of the kind "textPath" only collects outlines, which are painted later.
  return renderer.kind === 'textPath' ? undefined : create(look)
}
