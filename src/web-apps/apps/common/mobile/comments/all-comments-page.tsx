import { observer } from 'mobx-react-lite'
import { useEffect, useRef, useState } from 'react'
import { useServices } from '../services/services-context'
import { Page } from '../ui/pages'
import { CommentItem } from './comment-item'
import { commentEditorOf } from './comment-records'

/**
 * Number of comments that are added to the list at a time, which is more than a screen shows. More are added when the
 * user scrolls near the end.
 */
const PORTION = 12

/**
 * Page with all comments that the user may see, the newest first. In a workbook, only those on the visible sheet and on
 * the whole workbook.
 */
export const AllCommentsPage = observer(function AllCommentsPage() {
  const services = useServices()
  const { stores, translation } = services
  const [count, setCount] = useState(PORTION)
  const { listed } = stores.storeComments
  const visible = listed.filter(({ hide }) => !hide)
  const text = (name: string) => translation.t(`Common.Collaboration.${name}`)
  const show = (uid: string) => {
    const editor = commentEditorOf(services)
    editor?.zyl_selectComment(uid)
    editor?.zyl_showComment(uid, false)
  }
  return (
    <Page title={text('textComments')}>
      {listed.length === 0 ? (
        <p className="empty-page no-comments">{text('textNoComments')}</p>
      ) : (
        <ul className="comment-list">
          {visible.slice(0, count).map(comment => (
            <li key={comment.uid} onClick={() => show(comment.uid)}>
              <CommentItem comment={comment} />
            </li>
          ))}
        </ul>
      )}
      {visible.length > count && <EndOfList key={count} onNear={() => setCount(count + PORTION)} />}
    </Page>
  )
})

function EndOfList({ onNear }: { readonly onNear: () => void }) {
  const end = useRef<HTMLDivElement>(null)
  useEffect(() => {
    if (!end.current) return undefined
    const root = end.current.closest('.page-content')
    const observer = new IntersectionObserver(
      entries => entries.some(({ isIntersecting }) => isIntersecting) && onNear(),
      {
        root,
        rootMargin: '200%',
      },
    )
    observer.observe(end.current)
    return () => observer.disconnect()
  }, [onNear])
  return <div ref={end} />
}
