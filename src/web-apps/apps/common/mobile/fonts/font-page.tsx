import { observer } from 'mobx-react-lite'
import { useEffect, useReducer, useRef } from 'react'
import { useServices } from '../services/services-context'
import type { ListedFont } from '../stores/text-settings-store'
import { LongList } from '../ui/long-list'
import { Page } from '../ui/pages'
import { FontThumbnailSprite } from './font-thumbnail-sprite'
import './fonts.css'

/** Loaded when a list of fonts first opens. */
let sprite: FontThumbnailSprite | undefined
let loading: Promise<void> | undefined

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
    const loaded = new FontThumbnailSprite()
    loading ??= loaded.load(extension.FontPreviewImg, () => (sprite = loaded))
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
  const isKnown = source.pixelsOf(font.imgidx) !== undefined
  useEffect(() => {
    const context = canvas.current?.getContext('2d')
    if (!canvas.current || !context) return
    context.clearRect(0, 0, canvas.current.width, canvas.current.height)
    source.getImage(font.imgidx, canvas.current, context)
  }, [font, source])
  if (!isKnown) return null
  return (
    <canvas
      ref={canvas}
      className="font-thumbnail"
      width={source.width}
      height={source.heightOne}
      aria-label={font.name}
    />
  )
}
