import { useEffect, useEffectEvent } from 'react'
import type { WordEditor } from '../../../../../engine/word/editor/word-editor'
import { useServices } from '../../../common/mobile/services/services-context'
import { wordEditorOf } from '../controller/word-document'
import './contents-looks.css'

interface ContentsLook {
  /** Id of the element with the picture. */
  readonly id: string
  readonly title: string
  readonly isChosen?: boolean
  readonly onChoose: () => void
}

interface ContentsLooksProps {
  readonly looks: readonly ContentsLook[]
  /** Asks the engine to draw the pictures. `width` is in layout pixels. */
  readonly draw: (editor: WordEditor, width: number) => void
}

/** Sum of the margins beside the pictures on a phone, in layout pixels. */
const phoneMargins = 30
/** Width of the pictures on a tablet, in layout pixels. */
const tabletWidth = 330

/** Tables of contents to choose from, each with a picture. */
export function ContentsLooks({ looks, draw }: ContentsLooksProps) {
  const services = useServices()
  const drawPictures = useEffectEvent(() => {
    const editor = wordEditorOf(services)
    if (editor) draw(editor, services.device.isPhone ? window.innerWidth - phoneMargins : tabletWidth)
  })
  useEffect(() => {
    const draw = () => drawPictures()
    draw()
    // The pictures are as wide as the screen, which can be turned.
    window.addEventListener('resize', draw)
    return () => window.removeEventListener('resize', draw)
  }, [])
  return looks.map(({ id, title, isChosen, onChoose }) => (
    <section key={id} className="rows">
      <h2>{title}</h2>
      <button
        type="button"
        id={id}
        className="contents-look"
        aria-label={title}
        aria-pressed={isChosen}
        onClick={onChoose}
      />
    </section>
  ))
}
