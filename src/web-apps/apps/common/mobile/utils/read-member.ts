export { isRecord, member, textMember } from '../../../../../engine/common/base/read-member'
