import { int32, record } from '../../../common/base/records/records'

/** Windows language identifiers of ordinary, East Asian and complex-script text. */
export class CRunLanguage extends record({ Val: int32, EastAsia: int32, Bidi: int32 }) {}
