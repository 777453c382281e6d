import { FlatteningPen } from '../../../../../engine/common/graphics/line-ends'
import { CalculatedGeometry } from '../../../../../engine/common/drawing/geometry/calculated-geometry'
import { presetGeometry } from '../../../../../engine/common/drawing/geometry/preset-geometries'
import { useServices } from '../services/services-context'
import './shape-gallery.css'

/** By the names of the engine's presets, which are those of their texts too. */
const groups: readonly (readonly [title: string, shapes: readonly string[]])[] = [
  [
    'basic',
    [
      'textRect',
      'rect',
      'ellipse',
      'triangle',
      'rtTriangle',
      'parallelogram',
      'trapezoid',
      'diamond',
      'pentagon',
      'hexagon',
      'octagon',
      'plus',
      'can',
      'cube',
      'donut',
      'smileyFace',
      'heart',
      'lightningBolt',
      'sun',
      'moon',
      'cloud',
    ],
  ],
  [
    'arrows',
    [
      'rightArrow',
      'leftArrow',
      'upArrow',
      'downArrow',
      'leftRightArrow',
      'upDownArrow',
      'bentArrow',
      'homePlate',
      'chevron',
    ],
  ],
  ['signs', ['mathPlus', 'mathMinus', 'mathMultiply', 'mathEqual']],
  ['stars', ['star4', 'star5', 'star6', 'star8', 'ribbon2']],
  ['callouts', ['wedgeRectCallout', 'wedgeRoundRectCallout', 'wedgeEllipseCallout', 'cloudCallout']],
  ['rectangles', ['roundRect', 'snip1Rect', 'round2SameRect']],
  ['lines', ['line', 'lineWithArrow']],
]

const size = 36

const paths = new Map<string, string>()

/** Some are recognised only when they are longer than wide, or wider than long. */
const proportions: Readonly<Record<string, readonly [width: number, height: number]>> = {
  leftRightArrow: [1, 0.55],
  upDownArrow: [0.55, 1],
  ribbon2: [1, 0.45],
}

/** The outline of a preset, for an image of that size. */
function outlineOf(preset: string): string {
  let path = paths.get(preset)
  if (path === undefined) {
    const name = preset === 'textRect' ? 'rect' : preset.replace('WithArrow', '')
    const pen = new FlatteningPen(8)
    const [width, height] = proportions[preset] ?? [1, 1]
    const [left, top] = [((1 - width) * size) / 2, ((1 - height) * size) / 2]
    for (const part of new CalculatedGeometry(presetGeometry(name), width * size, height * size).paths) part.replay(pen)
    const lines = pen.parts.map(({ points, isClosed }) => {
      const places = points.map(({ x, y }) => `${(x + left).toFixed(1)} ${(y + top).toFixed(1)}`)
      return `M${places.join('L')}${isClosed ? 'Z' : ''}`
    })
    path = lines.join('')
    paths.set(preset, path)
  }
  return path
}

/** Pictures of the shapes that can be inserted. */
export function ShapeGallery({ onChoose }: { readonly onChoose: (preset: string) => void }) {
  const { translation } = useServices()
  const text = (name: string) => translation.t(`Shapes.${name}`)
  return groups.map(([title, shapes]) => (
    <section key={title} className="rows">
      <h2>{text(title)}</h2>
      <div className="shape-gallery" role="group" aria-label={text(title)}>
        {shapes.map(preset => (
          <button key={preset} type="button" aria-label={text(preset)} onClick={() => onChoose(preset)}>
            <svg width="40" height="40" viewBox={`-2 -2 ${size + 4} ${size + 4}`} aria-hidden="true">
              <path d={outlineOf(preset)} />
              {preset === 'textRect' && <path d="M11 11H25M18 11V26" />}
              {preset === 'lineWithArrow' && <path d="M26 36H36V26" />}
            </svg>
          </button>
        ))}
      </div>
    </section>
  ))
}
