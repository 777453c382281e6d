/*
 * Builds random drawings that can be run on several renderers for comparison. All random numbers
 * are picked while the scene is built, not while it is drawn, so the returned function makes the
 * same calls each time. `loadScenePicture` has to finish before a scene is drawn, as scenes refer
 * to its picture by name.
 */
import { createCanvas, loadImage } from '@napi-rs/canvas'
import type { Random } from '../../../../../test/random'
import { codePointsOf } from '../../base/code-points'
import { PresetPattern } from '../../base/constants/drawing-codes'
import { platform } from '../../base/platform'
import { imageLoader } from '../../images/image-loader'
import { drawClusters } from '../../libfont/graphemes'
import { FontTextMeasurer } from '../../libfont/text-measurer'
import type { RendererBase } from '../renderer-base'

/** Width and height of the square that scenes fill, in mm. */
export const side = 100

/** Loads the picture that scenes contain. The document folder must have been set. */
export async function loadScenePicture(): Promise<void> {
  const picture = createCanvas(20, 10)
  // Both calls of `getContext` return the same context, so the colour still applies in the next
  // line. Only the left half is painted and the right half stays transparent.
  picture.getContext('2d').fillStyle = 'green'
  picture.getContext('2d').fillRect(0, 0, 10, 10)
  const loaded = await loadImage(picture.toBuffer('image/png'))
  // Set before the loader runs, so that the name picture.png leads to the picture made here
  // instead of a file.
  platform.loadPicture = async () => loaded as unknown as HTMLImageElement
  await new Promise<void>(done => imageLoader.load(['picture.png'], done))
}

/**
 * Latin, Devanagari, Chinese and Arabic, so that scenes include combined characters, joined
 * letters and text that runs from right to left.
 */
const texts = ['Quarterly fig.', 'नमस्ते दुनिया', '合同条款', 'مرحبا بكم']

/** Creates a random scene of clips, states, paths, pictures and texts. */
export function randomScene(random: Random): (renderer: RendererBase) => void {
  const steps: ((renderer: RendererBase) => void)[] = []
  const at = (): number => random.below(side)
  const channel = (): number => random.below(256)
  const length = (): number => 5 + random.below(40)
  // Number of states that are open at this point of the scene. It is counted while building, so a
  // restore without a matching save becomes a step that does nothing.
  let depth = 0
  // Each choice picks its numbers when called and returns the step that draws with them.
  const choices: (() => (renderer: RendererBase) => void)[] = [
    () => (depth++, renderer => renderer.saveState()),
    () => (depth > 0 ? (depth--, renderer => renderer.restoreState()) : () => {}),
    () => {
      const [angle, x, y] = [random.below(4) * 0.3, at() / 4, at() / 4]
      // Cosine and sine form a pure rotation, so shapes keep their size.
      const [cos, sin] = [Math.cos(angle), Math.sin(angle)]
      return renderer => renderer.transform(cos, sin, -sin, cos, x, y)
    },
    () => {
      // Sides are at least 45 mm of the 100, so that a clip doesn't hide nearly everything.
      const [x, y, width, height] = [at() / 2, at() / 2, 40 + length(), 40 + length()]
      return depth > 0 ? renderer => renderer.addClipRect(x, y, width, height) : () => {}
    },
    () => {
      const [x, y, radius] = [at(), at(), 40 + length()]
      // Outside a saved state no restore could remove the clip, and it would cut off the whole
      // rest of the scene.
      if (depth === 0) return () => {}
      return renderer => {
        renderer.beginClipPath()
        // Two curves form a lens. A quadratic curve reaches only halfway to its control point, so
        // with a radius of 60 the lens extends 30 up and down.
        renderer.moveTo(x - radius, y)
        renderer.quadTo(x, y - radius, x + radius, y)
        renderer.quadTo(x, y + radius, x - radius, y)
        renderer.endClipPath()
      }
    },
    () => {
      const [red, green, blue, alpha] = [channel(), channel(), channel(), 100 + random.below(150)]
      return renderer => renderer.setBrushColor(red, green, blue, alpha)
    },
    () => {
      // Pen widths are in thousandths of a millimetre, so the thinnest line is 0.3 mm wide.
      const [red, green, blue, width] = [channel(), channel(), channel(), 300 + random.below(3000)]
      const dashes = random.below(2) === 0 ? [] : [4, 2]
      return renderer => {
        renderer.setPenColor(red, green, blue, 255)
        renderer.setPenWidth(width)
        renderer.setDashPattern(dashes)
        renderer.setLineShape({ join: 'round', cap: 'round', miterLimit: 4 })
      }
    },
    () => {
      const [x, y, x2, y2, x3, y3] = [at(), at(), at(), at(), at(), at()]
      return renderer => {
        renderer.beginPath()
        renderer.moveTo(x, y)
        renderer.curveTo(x2, y, x2, y2, x3, y2)
        // fillRect must not change the current path.
        renderer.fillRect(x3, y3, 5, 5)
        // Continues from the end of the curve at (x3, y2), which only works if the path has
        // survived the rectangle.
        renderer.lineTo(x3, y3)
        renderer.closePath()
        renderer.fill()
        renderer.stroke()
      }
    },
    () => {
      const [x, y, width, height, alpha] = [at() / 2, at() / 2, length(), length(), random.below(2) === 0 ? 1 : 0.4]
      return renderer => {
        renderer.globalAlpha = alpha
        renderer.drawImage('picture.png', x, y, width, height)
        // Put back, as the alpha would otherwise also apply to later steps.
        renderer.globalAlpha = 1
      }
    },
    () => {
      const [x, y, width, height, angle] = [at() / 2, at() / 2, length(), length(), random.below(6)]
      const [first, last] = [channel(), channel()].map(red => ({ red, green: 90, blue: 0, alpha: 255 }))
      const box = { x, y, width, height }
      const stops = [
        { position: 0, color: first! },
        { position: 1, color: last! },
      ]
      return renderer => {
        renderer.rect(x, y, width, height)
        renderer.fillGradient({ box, stops, shade: { angle, scale: false } })
        // The second rectangle swaps the axes, but its pattern keeps the box of the first, so the
        // box and the filled path differ.
        renderer.rect(y, x, height, width)
        renderer.fillPattern({ pattern: PresetPattern.cross, foreground: first!, background: last!, box })
      }
    },
    () => {
      const [x, y, width, height, red] = [at() / 2, at() / 2, length(), length(), channel()]
      return renderer => {
        // Set outside the nested state, so the shadow has to apply both within it and after it is
        // restored.
        renderer.setShadow({ x: 4, y: 3, blur: 0, color: { red, green: 0, blue: 0, alpha: 255 } })
        renderer.saveState()
        renderer.fillRect(x, y, width, height)
        renderer.restoreState()
        renderer.rect(y, x, height, width)
        renderer.fill()
        renderer.setShadow()
      }
    },
    () => {
      const [x, y, size, text] = [at() / 2, at(), 8 + random.below(30), random.pick(...texts)]
      return renderer => {
        const measurer = new FontTextMeasurer()
        measurer.setFont({ name: 'Arial', size, bold: size > 20, italic: false })
        drawClusters(measurer.shape(codePointsOf(text)).clusters, renderer, x, y, size)
      }
    },
  ]
  // The chosen function is called at once, so `depth` changes in the same order in which the steps
  // will run.
  for (let i = 0; i < 40; i++) steps.push(random.pick(...choices)())
  // Closes the states that are still open, so that the renderer ends at the level where it began.
  for (; depth > 0; depth--) steps.push(renderer => renderer.restoreState())
  return renderer => steps.forEach(step => step(renderer))
}
