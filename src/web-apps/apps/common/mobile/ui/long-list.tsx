import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { Icon } from '../icons/icon'

export interface ListItem<Value> {
  readonly caption: string
  readonly value: Value
}

interface LongListProps<Value> {
  readonly items: readonly ListItem<Value>[]
  readonly onChoose: (value: Value) => void
  /** Value that is marked, and visible when the list opens. */
  readonly current?: Value | undefined
  /** Returns what is shown instead of the caption, if anything. */
  readonly draw?: (value: Value) => ReactNode
  /** Returns the mark of a value, in lists in which several values can be chosen. */
  readonly markOf?: (value: Value) => 'on' | 'off' | 'partly'
  /** Returns the number of groups that contain the value, by which its row is indented. */
  readonly depthOf?: (value: Value) => number
  /** Returns another button for the end of the row, if any. */
  readonly endOf?: (value: Value) => ReactNode
}

/** Height of a row in layout pixels, as in the style sheet. */
const rowHeight = 44
/** Number of additional rows above and below the visible ones, for fast scrolling. */
const spareRows = 10

const pressedOf = { on: true, off: false, partly: 'mixed' } as const

/** List of any length, in which only the visible rows have elements. It scrolls with the page that contains it. */
export function LongList<Value>(props: LongListProps<Value>) {
  const { items, onChoose, current, draw, markOf, depthOf, endOf } = props
  const list = useRef<HTMLUListElement>(null)
  const [shown, setShown] = useState({ first: 0, end: 2 * spareRows })
  const start = useRef(current === undefined ? -1 : items.findIndex(({ value }) => value === current))
  useLayoutEffect(() => {
    const element = list.current
    const scroller = element?.closest('.page-content')
    if (!element || !scroller) return undefined
    let isPlaced = start.current <= 0
    const update = () => {
      if (!isPlaced && scroller.clientHeight > 0) {
        isPlaced = true
        scroller.scrollTop = (start.current - 1) * rowHeight
      }
      const top = scroller.getBoundingClientRect().top - element.getBoundingClientRect().top
      const first = Math.max(0, Math.floor(top / rowHeight) - spareRows)
      const end = Math.ceil((top + scroller.clientHeight) / rowHeight) + spareRows
      setShown(before => (before.first === first && before.end === end ? before : { first, end }))
    }
    update()
    scroller.addEventListener('scroll', update, { passive: true })
    // A panel that is not open yet has no height.
    const sizes = new ResizeObserver(update)
    sizes.observe(scroller)
    return () => {
      scroller.removeEventListener('scroll', update)
      sizes.disconnect()
    }
  }, [])
  return (
    <section className="rows">
      <ul ref={list} className="long-list" style={{ height: items.length * rowHeight }}>
        {items.slice(shown.first, shown.end).map(({ caption, value }, index) => {
          const mark = markOf?.(value) ?? (current === undefined ? undefined : value === current ? 'on' : 'off')
          const end = endOf?.(value)
          return (
            <li
              key={shown.first + index}
              className={end ? 'row-with-end' : undefined}
              style={{ top: (shown.first + index) * rowHeight }}
            >
              <button
                type="button"
                className="row"
                style={depthOf && { paddingInlineStart: 16 + 20 * depthOf(value) }}
                aria-pressed={mark && pressedOf[mark]}
                onClick={() => onChoose(value)}
              >
                <span className="row-title">{draw?.(value) ?? caption}</span>
                {mark === 'on' && <Icon name="check" />}
                {mark === 'partly' && <Icon name="less" />}
              </button>
              {end}
            </li>
          )
        })}
      </ul>
    </section>
  )
}
