/** The fields of a contact for his names in social networks, with the networks' names. */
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
