/*
 * Converts the comments of a slide, with a form for their data and separate handling of the
 * position, which belongs to the comment object.
 */
import { list, type Kind, type PlainObject } from '../../base/records/records'
import { CSlideComment, CSlideCommentData } from '../../../slide/model/comments/slide-comment'
import { deferred, emu, isObject, jsonObject, asList } from '../json-forms'

/**
 * Replies have the same form. It is deferred because `comment` can't be accessed yet while its own
 * initializer runs.
 */
const comment: Kind<CSlideCommentData> = jsonObject(CSlideCommentData, {
  text: 'text',
  userId: 'userId',
  userName: 'author',
  time: 'date',
  utcTime: 'dateUtc',
  solved: 'done',
  replies: list(deferred(() => comment)),
})

export function writeComments(comments: readonly CSlideComment[]): readonly PlainObject[] {
  return comments.map(({ data, x, y }) => {
    const said = comment.toPlain(data)
    return { ...(isObject(said) && said), pos: { x: emu.toPlain(x), y: emu.toPlain(y) } }
  })
}

/**
 * Items without readable data are left out, so the result can be shorter than the list.
 */
export function readComments(plain: unknown): readonly CSlideComment[] {
  return asList(plain).flatMap(item => {
    const data = comment.fromPlain(item)
    if (!data || !isObject(item)) return []
    const { x, y } = isObject(item.pos) ? item.pos : {}
    return new CSlideComment(data.share(), emu.fromPlain(x), emu.fromPlain(y))
  })
}
