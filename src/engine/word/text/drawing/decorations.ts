import type { RendererBase } from '../../../common/graphics/renderer-base'
import type { RGBA } from '../../../common/drawing/format/rgba'
import type { CShading } from '../props/shading-border-measure'
import { isNear } from '../props/text-constants'
import type { CRunElement } from '../run/run-element'

/** Meaning of a decoration. Neighbouring decorations are only joined if they have the same meaning. */
export type DecorationExtra =
  | { readonly kind: 'comments'; readonly current: string | undefined; readonly ids: readonly string[] }
  | { readonly kind: 'field'; readonly field: object }
  | { readonly kind: 'range'; readonly mark: object }
  | { readonly kind: 'single' }
  | { readonly kind: 'segment'; readonly element: CRunElement }
  | { readonly kind: 'shading'; readonly shading: Readonly<CShading> }

/** A rectangle behind the text, or a line along it, in mm. */
export interface CDecorationElement {
  readonly top: number
  readonly bottom: number
  readonly left: number
  right: number
  /** Width of a line, or 0 for a rectangle. */
  readonly lineWidth: number
  readonly color: Readonly<RGBA>
  readonly extra?: DecorationExtra | undefined
}

/** Decorations of one kind, in the order in which they are drawn. */
export class CDecorationList {
  readonly elements: CDecorationElement[] = []

  get first(): CDecorationElement | undefined {
    return this.elements[0]
  }

  /** Adds a decoration, or extends the last one if the new one continues it. */
  add(added: CDecorationElement): void {
    const last = this.elements.at(-1)
    if (last && continues(last, added)) last.right = added.right
    else this.elements.push(added)
  }

  append(added: CDecorationElement): void {
    this.elements.push(added)
  }

  clear(): void {
    this.elements.length = 0
  }
}

function continues(last: CDecorationElement, added: CDecorationElement): boolean {
  return (
    isNear(last.top, added.top) &&
    isNear(last.bottom, added.bottom) &&
    isNear(last.lineWidth, added.lineWidth) &&
    isNear(last.right, added.left) &&
    last.color.isEqual(added.color) &&
    isSameExtra(last.extra, added.extra)
  )
}

function isSameExtra(a: DecorationExtra | undefined, b: DecorationExtra | undefined): boolean {
  if (!a || !b) return a === b
  switch (a.kind) {
    case 'comments':
      return (
        b.kind === 'comments' &&
        a.current === b.current &&
        a.ids.length === b.ids.length &&
        a.ids.every((id, i) => id === b.ids[i])
      )
    case 'field':
      return b.kind === 'field' && a.field === b.field
    case 'range':
      return b.kind === 'range' && a.mark === b.mark
    case 'segment':
      return b.kind === 'segment' && (a.element.codePoint === undefined) === (b.element.codePoint === undefined)
    case 'shading':
      return b.kind === 'shading' && a.shading === b.shading
    case 'single':
      return false
  }
}

/** Fills rectangles up to the edges of pixels, so that there are no gaps between neighbours. */
export function fillRectangles(renderer: RendererBase, elements: readonly CDecorationElement[]): void {
  if (elements.length === 0) return
  const hadGrid = renderer.getIntegerGrid()
  renderer.setIntegerGrid(true)
  renderer.beginCommand('shading')
  for (const { left, top, right, bottom, color } of elements) {
    renderer.setBrushColor(color.R, color.G, color.B, color.A)
    renderer.fillRect(left, top, right - left, bottom - top)
  }
  renderer.endCommand()
  renderer.setIntegerGrid(hadGrid)
}
