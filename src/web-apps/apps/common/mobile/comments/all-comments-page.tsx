import { observer } from 'mobx-react-lite'
import { startTransition, useEffect, useState } from 'react'
import { useServices } from '../services/services-context'
import { Page } from '../ui/pages'
import { CommentItem } from './comment-item'
import { commentEditorOf } from './comment-records'

/** More than a screen shows. The others come when these stand. */
const FIRST_COMMENTS = 20

/** All comments of the document, the newest first; of a workbook, those of the sheet that is shown. */
export const AllCommentsPage = observer(function AllCommentsPage() {
  const services = useServices()
  const { stores, translation } = services
  const [count, setCount] = useState(FIRST_COMMENTS)
  useEffect(() => startTransition(() => setCount(Infinity)), [])
  const { groupCollectionFilter, collectionComments } = stores.storeComments
  const source = groupCollectionFilter || collectionComments
  const shown = source.filter(({ hide }) => !hide).toSorted((a, b) => b.time - a.time)
  const text = (name: string) => translation.t(`Common.Collaboration.${name}`)
  const show = (uid: string) => {
    const editor = commentEditorOf(services)
    editor?.zyl_selectComment(uid)
    editor?.zyl_showComment(uid, false)
  }
  return (
    <Page title={text('textComments')}>
      {source.length === 0 ? (
        <p className="empty-page no-comments">{text('textNoComments')}</p>
      ) : (
        <ul className="comment-list">
          {shown.slice(0, count).map(comment => (
            <li key={comment.uid} onClick={() => show(comment.uid)}>
              <CommentItem comment={comment} />
            </li>
          ))}
        </ul>
      )}
    </Page>
  )
})
