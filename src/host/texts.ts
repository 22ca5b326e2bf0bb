/** What the host itself says, in the language that the page has told. */
const english = {
  提示: 'Notice',
  '确定要关闭吗？': 'Do you want to close Velmora?',
  '有内容尚未保存，将会丢失。': 'Some of it is not saved yet and would be lost.',
  '有内容尚未保存，将会丢失。确定继续吗？': 'Some of it is not saved yet and would be lost. Go on?',
  取消: 'Cancel',
  确认: 'OK',
  复制: 'Copy',
  粘贴为纯文本: 'Paste as plain text',
  粘贴: 'Paste',
  剪切: 'Cut',
  全选: 'Select all',
  删除: 'Delete',
  保存图片: 'Save picture',
}

let language = 'zh'

export const setLanguage = (chosen: 'zh' | 'en') => {
  language = chosen
}

export const t = (text: keyof typeof english) => (language === 'en' ? english[text] : text)
