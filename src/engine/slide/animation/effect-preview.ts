import { CanvasGraphics } from '../../common/graphics/canvas-graphics'
import { whileExportingPicture } from '../../common/graphics/drawing-picture'
import { currentTiming } from '../model/commands/selected-effects'
import { numberOf } from '../model/timing/effect-edits'
import { buildPreviewTiming } from '../model/timing/preview-timing'
import type { SlideCover } from '../view/slide-cover'
import type { SlideEditorPage } from '../view/slide-editor-page'
import { AnimationPlayer } from './animation-player'

/** A preview of effects, played on top of the slide in the editor. */
export class EffectPreview implements SlideCover {
  readonly player: AnimationPlayer
  /** Maps the numbers of the effects in the preview to their numbers on the slide. */
  readonly sources: ReadonlyMap<number, number>
  private readonly page: SlideEditorPage
  private readonly preview: ReturnType<SlideEditorPage['openPreview']>
  private readonly redrawn: (() => void) | undefined

  constructor(page: SlideEditorPage, timing: NonNullable<ReturnType<typeof buildPreviewTiming>>, redrawn?: () => void) {
    const slide = page.presentation.currentSlide
    if (!slide) throw new Error('There is no slide')
    this.page = page
    this.redrawn = redrawn
    this.sources = timing.sources
    this.player = new AnimationPlayer(slide, timing.timing, () => this.draw())
    this.preview = page.openPreview()
    this.draw()
    this.player.resume()
  }

  private draw(): void {
    const { page, player, preview } = this
    const { canvas, slide: area } = preview
    const context = canvas.getContext('2d')
    const size = page.presentation.currentSlide?.size
    if (!context || !size) return
    context.save()
    context.setTransform(1, 0, 0, 1, 0, 0)
    context.beginPath()
    context.rect(area.x, area.y, area.width, area.height)
    context.clip()
    const { width, height } = area
    const pixels = { width, height, widthMm: size.width, heightMm: size.height }
    const graphics = new CanvasGraphics(context, pixels, { isThumbnail: true })
    graphics.setOrigin(area.x, area.y)
    whileExportingPicture(() => player.draw(graphics))
    context.restore()
    this.redrawn?.()
    // The preview closes when it is finished. Effects without an end are played once in it.
    if (player.isFinished && page.cover === this) page.cover = undefined
  }

  /**
   * The first effect of the group that began last, by its number on the slide, and the time since that group began, in
   * ms.
   */
  get playing(): { readonly effect: number; readonly elapsed: number } | undefined {
    const { run } = this.player
    const click = run.root.children.find(node => node.isMainSequence)?.children[0]
    const group = click?.children.findLast(({ state }) => state === 'active')
    const effect = this.sources.get(group?.children[0]?.props.id ?? 0)
    return group && effect !== undefined ? { effect, elapsed: run.now - group.begin } : undefined
  }

  resized(): void {
    if (this.page.cover === this) this.page.cover = undefined
  }

  stop(): void {
    this.player.stop()
    this.preview.close()
    this.redrawn?.()
  }
}

/**
 * Plays the selected effects of the current slide, or all of them if none is selected. Returns false if there are none.
 */
export function playEffects(page: SlideEditorPage, redrawn?: () => void): boolean {
  const timing = currentTiming(page.presentation)
  const selected = page.presentation.currentDrawings?.selectedEffects
  if (!timing) return false
  const all = new Set(timing.effects.map(numberOf))
  const preview = buildPreviewTiming(timing, selected && selected.size > 0 ? selected : all)
  if (!preview) return false
  page.cover = undefined
  page.cover = new EffectPreview(page, preview, redrawn)
  return true
}
