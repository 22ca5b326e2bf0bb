/** The texts of the host itself. The page tells the host which language to use. */
const english = {
  提示: 'Notice',
  '确定要关闭吗？': 'Do you want to close Velmora?',
  '有内容尚未保存，将会丢失。': 'Some of it is not saved yet and would be lost.',
  '有内容尚未保存，将会丢失。确定继续吗？': 'Some of it is not saved yet and would be lost. Go on?',
  '窗口没有响应。': 'The window does not respond.',
  '重新加载会丢失尚未保存的内容。': 'If it is loaded again, what is not saved yet will be lost.',
  等待: 'Wait',
  重新加载: 'Load again',
  取消: 'Cancel',
  确认: 'OK',
  复制: 'Copy',
  粘贴为纯文本: 'Paste as plain text',
  粘贴: 'Paste',
  剪切: 'Cut',
  全选: 'Select all',
  删除: 'Delete',
  保存图片: 'Save picture',
  '可能已送达，重发前请先核对': 'It may have arrived: check before you send it again',
  无法连接发信服务器: 'The mail server can’t be reached',
  无法与发信服务器建立加密连接: 'The mail server offers no encrypted connection',
  发信服务器拒绝登录: 'The mail server refuses the login',
  发信服务器拒绝发件人或收件人: 'The mail server refuses the sender or the recipient',
  发信服务器拒绝邮件内容: 'The mail server refuses the letter',
}

let language = 'zh'

export const setLanguage = (chosen: 'zh' | 'en') => {
  language = chosen
}

export const t = (text: keyof typeof english) => (language === 'en' ? english[text] : text)
