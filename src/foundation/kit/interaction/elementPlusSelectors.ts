/**
 * Class names of Element Plus that scripts look for. A new version may rename them: the test beside finds those that are
 * gone.
 */

/** The layer with which a dialog or a question covers the page. */
export const overlay = '.el-overlay'
export const messageBox = '.el-message-box'
/** Lists, calendars, menus and tips: they open beside their field or button. */
export const popper = '.el-popper'

/** An input with the frame around it. */
export const inputFrame = '.el-input'
/** The cross that empties an input. */
export const inputClearButton = '.el-input__clear'
/** The eye that shows a password. */
export const passwordEye = '.el-input__password'
export const formLabel = '.el-form-item__label'
/** A form item with an error. */
export const invalidField = '.is-error'
/** The text of that error. */
export const fieldError = '.el-form-item__error'
