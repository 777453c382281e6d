import { observer } from 'mobx-react-lite'
import { useEffect, useMemo, useReducer, useRef } from 'react'
import { useServices } from '../services/services-context'
import type { ListedFont } from '../stores/text-settings-store'
import { LongList } from '../ui/long-list'
import { Page } from '../ui/pages'
import { FontThumbnailSprite } from './font-thumbnail-sprite'
import './fonts.css'

/** Thumbnails of all fonts, or undefined until a list of fonts has opened and loaded them. */
let sprite: FontThumbnailSprite | undefined
let loading: Promise<void> | undefined

/** Loads the thumbnails of all fonts. After a failure, the next list of fonts tries again. */
async function loadSprite(address: string): Promise<void> {
  const loaded = new FontThumbnailSprite()
  await loaded.load(address, () => (sprite = loaded))
  if (!sprite) loading = undefined
}

interface FontPageProps {
  readonly title: string
  /** Called while the page is rendered, so that the page follows the selection. */
  readonly getFontName: () => string | undefined
  readonly onChange: (name: string) => void
}

/** Page with the names of all fonts, each shown in its own font. */
export const FontPage = observer(function FontPage({ title, getFontName, onChange }: FontPageProps) {
  const { stores, extension } = useServices()
  const [, redraw] = useReducer((count: number) => count + 1, 0)
  useEffect(() => {
    let isShown = true
    loading ??= loadSprite(extension.FontPreviewImg)
    void loading.then(() => isShown && redraw())
    return () => void (isShown = false)
  }, [extension])
  const { fontsArray } = stores.storeTextSettings
  const current = getFontName()
  return (
    <Page title={title}>
      <LongList
        items={fontsArray.map(font => ({ caption: font.name, value: font }))}
        current={fontsArray.find(({ name }) => name === current)}
        draw={font => sprite && <FontThumbnail font={font} sprite={sprite} />}
        onChoose={({ name }) => onChange(name)}
      />
    </Page>
  )
})

/** Font name painted in its own font, with a label for screen readers. Plain text if the font has no thumbnail. */
function FontThumbnail({ font, sprite: source }: { readonly font: ListedFont; readonly sprite: FontThumbnailSprite }) {
  const canvas = useRef<HTMLCanvasElement>(null)
  const width = useMemo(() => coveredWidth(source, font.imgidx), [source, font])
  useEffect(() => {
    const element = canvas.current
    const context = element?.getContext('2d')
    if (!element || !context) return undefined
    const paint = () => {
      context.clearRect(0, 0, element.width, element.height)
      source.getImage(font.imgidx, element, context)
    }
    paint()
    // Web views empty canvases while the app is in the background.
    element.addEventListener('contextrestored', paint)
    return () => element.removeEventListener('contextrestored', paint)
  }, [font, source])
  if (width === 0) return font.name
  return (
    <canvas ref={canvas} className="font-thumbnail" width={width} height={source.heightOne} aria-label={font.name} />
  )
}

/**
 * Returns the width of the painted part of a thumbnail, from the left edge, in pixels. 0 if the font has no thumbnail.
 */
function coveredWidth(source: FontThumbnailSprite, index: number): number {
  const pixels = source.pixelsOf(index) ?? []
  let width = 0
  for (let alpha = 3; alpha < pixels.length; alpha += 4) {
    if (pixels[alpha] !== 0) width = Math.max(width, ((alpha >> 2) % source.width) + 1)
  }
  return width
}
