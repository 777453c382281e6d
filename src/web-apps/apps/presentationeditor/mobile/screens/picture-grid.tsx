import type { ReactNode } from 'react'
import './picture-grid.css'

interface GridPicture<Value> {
  readonly value: Value
  readonly caption: string
  /** If there is no picture, only the caption is shown. */
  readonly picture?: ReactNode
}

interface PictureGridProps<Value> {
  readonly title: string
  readonly pictures: readonly GridPicture<Value>[]
  readonly chosen?: Value | undefined
  /** Whether a row has as many pictures as fit, instead of two. */
  readonly isDense?: boolean
  readonly onChoose: (value: Value) => void
}

/** Grid of pictures with captions, from which the user chooses one. */
export function PictureGrid<Value extends number>(props: PictureGridProps<Value>) {
  const { title, pictures, chosen, isDense = false, onChoose } = props
  return (
    <div className={isDense ? 'picture-grid dense' : 'picture-grid'} role="group" aria-label={title}>
      {pictures.map(({ value, caption, picture }) => (
        <button key={value} type="button" aria-pressed={value === chosen} onClick={() => onChoose(value)}>
          <span className="grid-picture">{picture}</span>
          <span className="grid-caption">{caption}</span>
        </button>
      ))}
    </div>
  )
}

/**
 * Returns an element with a picture that the engine has drawn, or undefined if the address isn't a data URL of an
 * image.
 */
export function enginePicture(address: string | undefined): ReactNode {
  return address?.startsWith('data:image/') ? <img src={address} alt="" /> : undefined
}
