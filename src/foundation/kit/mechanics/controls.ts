/**
 * What the control library calls the things that keyboard and pointer are told apart by. Its updates may rename them: the test
 * beside names those that are gone.
 */

/** What a question or a dialog covers the page with. */
export const cover = '.el-overlay'
export const question = '.el-message-box'
/** Lists, calendars and whatever else opens beside its field or button. */
export const menu = '.el-popper'

export const mainButton = '.el-button--primary'
export const redButton = '.el-button--danger'
/** Removes the tag that it ends. */
export const tagCross = '.el-tag__close'

/** A field with its frame. */
export const framed = '.el-input'
/** Empties the field in which it stands. */
export const fieldCross = '.el-input__clear'
/** Shows the password in whose field it stands. */
export const eye = '.el-input__password'
export const fieldName = '.el-form-item__label'
/** A field whose rule is broken. */
export const faulty = '.is-error'
/** What the rule says below it. */
export const fault = '.el-form-item__error'
