/**
 * What the control library calls the things that keyboard and pointer are told apart by. Its updates may rename them: the test
 * beside names those that are gone.
 */

/** What a question or a dialog covers the page with. */
export const overlay = '.el-overlay'
export const messageBox = '.el-message-box'
/** Lists, calendars and whatever else opens beside its field or button. */
export const popper = '.el-popper'

/** Removes the tag that it ends. */
export const tagCloseButton = '.el-tag__close'

/** A field with its frame. */
export const inputFrame = '.el-input'
/** Empties the field in which it stands. */
export const inputClearButton = '.el-input__clear'
/** Shows the password in whose field it stands. */
export const passwordEye = '.el-input__password'
export const formLabel = '.el-form-item__label'
/** A field whose rule is broken. */
export const invalidField = '.is-error'
/** What the rule says below it. */
export const fieldError = '.el-form-item__error'
