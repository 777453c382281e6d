import { observer } from 'mobx-react-lite'
import { useEffect, useMemo, useReducer, useRef } from 'react'
import { useServices } from '../services/services-context'
import type { ListedFont } from '../stores/text-settings-store'
import { LongList } from '../ui/long-list'
import { Page } from '../ui/pages'
import { FontThumbnailSprite } from './font-thumbnail-sprite'
import './fonts.css'

/** Loaded when a list of fonts first opens. */
let sprite: FontThumbnailSprite | undefined
let loading: Promise<void> | undefined

/** One that could not be had is asked for again by the next list. */
async function loadSprite(address: string): Promise<void> {
  const loaded = new FontThumbnailSprite()
  await loaded.load(address, () => (sprite = loaded))
  if (!sprite) loading = undefined
}

interface FontPageProps {
  readonly title: string
  /** Read while the page is drawn, so that it follows the selection. */
  readonly getFontName: () => string | undefined
  readonly onChange: (name: string) => void
}

/** The fonts by name, each in its own look. */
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

/** The name stands there as text until its picture does, and stays for those who cannot see. */
function FontThumbnail({ font, sprite: source }: { readonly font: ListedFont; readonly sprite: FontThumbnailSprite }) {
  const canvas = useRef<HTMLCanvasElement>(null)
  const width = useMemo(() => coveredWidth(source, font.imgidx), [source, font])
  useEffect(() => {
    const context = canvas.current?.getContext('2d')
    if (!canvas.current || !context) return
    context.clearRect(0, 0, canvas.current.width, canvas.current.height)
    source.getImage(font.imgidx, canvas.current, context)
  }, [font, source])
  if (width === 0) return font.name
  return (
    <canvas ref={canvas} className="font-thumbnail" width={width} height={source.heightOne} aria-label={font.name} />
  )
}

/** From the left side, in pixels; the rest is empty. 0 for a font without a thumbnail. */
function coveredWidth(source: FontThumbnailSprite, index: number): number {
  const pixels = source.pixelsOf(index) ?? []
  let width = 0
  for (let alpha = 3; alpha < pixels.length; alpha += 4) {
    if (pixels[alpha] !== 0) width = Math.max(width, ((alpha >> 2) % source.width) + 1)
  }
  return width
}
