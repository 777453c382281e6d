import { useEffect, useRef, useState } from 'react'
import { FlatteningPen } from '../../../../../engine/common/graphics/line-ends'
import { CalculatedGeometry } from '../../../../../engine/common/drawing/geometry/calculated-geometry'
import { presetGeometry } from '../../../../../engine/common/drawing/geometry/preset-geometries'
import { getDefaultShapeSize } from '../../../../../engine/common/drawing/objects/shape/shape-factory'
import { shapeGalleryGroups } from '../../../../../engine/common/drawing/objects/shape/shape-gallery'
import { useServices } from '../services/services-context'
import './shape-gallery.css'

/**
 * Keys of the groups' titles in the section "Shapes" of the translated texts. The keys of the shapes are their names in
 * the engine.
 */
const titles = ['basic', 'arrows', 'signs', 'flowchart', 'stars', 'callouts', 'buttons', 'rectangles', 'lines'] as const

const size = 36

/**
 * Proportions of shapes whose usual size doesn't suit their picture. Width and height are fractions of the picture's
 * size.
 */
const proportions: Readonly<Record<string, readonly [width: number, height: number]>> = {
  textRect: [1, 1],
  leftRightArrow: [1, 0.55],
  upDownArrow: [0.55, 1],
  ribbon: [1, 0.45],
  ribbon2: [1, 0.45],
  ellipseRibbon: [1, 0.6],
  ellipseRibbon2: [1, 0.6],
}

/** Outlines of the lines that the user draws by hand, which aren't preset shapes. */
const freeLines: Readonly<Record<string, string>> = {
  spline: 'M2 28C8 2 16 2 20 18S30 34 34 8',
  polyline1: 'M2 30L12 6L22 26L34 8',
  polyline2: 'M3 24C5 10 12 8 13 18S18 32 23 22S27 6 33 10',
}

const arrows = {
  straight: { start: 'M0 10V0H10', end: 'M26 36H36V26' },
  sideways: { start: 'M6 -6L0 0L6 6', end: 'M30 30L36 36L30 42' },
} as const

const outlines = new Map<string, string>()

/** Returns the outline of a shape as an SVG path for an image of the gallery. */
function outlineOf(name: string): string {
  const known = outlines.get(name)
  if (known !== undefined) return known
  const drawn = freeLines[name] ?? drawOutline(name)
  outlines.set(name, drawn)
  return drawn
}

function drawOutline(name: string): string {
  const [preset = name, ends] = name.split('With')
  const usual = getDefaultShapeSize(preset)
  const longest = Math.max(usual.width, usual.height)
  const [width, height] = proportions[preset] ?? [usual.width / longest, usual.height / longest]
  const [left, top] = [((1 - width) * size) / 2, ((1 - height) * size) / 2]
  const geometry = presetGeometry(preset === 'textRect' ? 'rect' : preset)
  const pen = new FlatteningPen(8)
  const { paths } = new CalculatedGeometry(geometry, width * size, height * size)
  for (const path of paths) if (path.list.isStroked) path.replay(pen)
  const lines = pen.parts.map(({ points, isClosed }) => {
    const coordinates = points.map(({ x, y }) => `${(x + left).toFixed(1)} ${(y + top).toFixed(1)}`)
    return `M${coordinates.join('L')}${isClosed ? 'Z' : ''}`
  })
  const { start, end } = preset === 'line' ? arrows.straight : arrows.sideways
  return [...lines, ...(ends ? [end] : []), ...(ends === 'TwoArrows' ? [start] : [])].join('')
}

interface GalleryProps {
  readonly onChoose: (name: string) => void
  /** Whether only those shapes are offered into which an existing shape can be changed. */
  readonly isForChange?: boolean
}

/** Gallery with pictures of the shapes that can be inserted. */
export function ShapeGallery({ onChoose, isForChange = false }: GalleryProps) {
  return titles.map((title, index) => {
    const names = (shapeGalleryGroups[index] ?? []).map(({ Type }) => Type)
    if (isForChange && title === 'lines') return null
    const offered = isForChange ? names.filter(name => name !== 'textRect') : names
    return <ShapeGroup key={title} title={title} names={offered} onChoose={onChoose} />
  })
}

interface GroupProps {
  readonly title: string
  readonly names: readonly string[]
  readonly onChoose: (name: string) => void
}

/** Group of shapes. The pictures are drawn when the group first becomes visible. */
function ShapeGroup({ title, names, onChoose }: GroupProps) {
  const { translation } = useServices()
  const text = (name: string) => translation.t(`Shapes.${name}`)
  const section = useRef<HTMLElement>(null)
  const [isSeen, setIsSeen] = useState(false)
  useEffect(() => {
    if (isSeen || !section.current) return undefined
    const observer = new IntersectionObserver(entries => {
      if (entries.some(({ isIntersecting }) => isIntersecting)) setIsSeen(true)
    })
    observer.observe(section.current)
    return () => observer.disconnect()
  }, [isSeen])
  return (
    <section ref={section} className="rows">
      <h2>{text(title)}</h2>
      <div className="shape-gallery" role="group" aria-label={text(title)}>
        {names.map(name => (
          <button key={name} type="button" aria-label={text(name)} onClick={() => onChoose(name)}>
            <svg width="40" height="40" viewBox={`-2 -2 ${size + 4} ${size + 4}`} aria-hidden="true">
              {isSeen && <path d={outlineOf(name)} />}
              {name === 'textRect' && <path d="M11 11H25M18 11V26" />}
            </svg>
          </button>
        ))}
      </div>
    </section>
  )
}
