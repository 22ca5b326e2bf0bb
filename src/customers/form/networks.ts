/** Where a contact can be met; the fields of its record, and how they are called. */
export const networks = [
  ['twitter', 'Twitter'],
  ['whatsapp', 'Whatsapp'],
  ['skype', 'Skype'],
  ['facebook', 'Facebook'],
  ['linkedin', 'Linkedin'],
  ['instagram', 'Instagram'],
  ['qq', 'QQ'],
  ['wechat', 'Wechat'],
] as const
