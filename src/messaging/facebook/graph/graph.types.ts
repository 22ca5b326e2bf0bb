/** Records as Facebook gives them; `created_time` is a date with its time zone. */

export interface GraphNode {
  id: string
  created_time: string
}

export interface GraphAuthor {
  id: string
  name: string
}

export interface GraphUser extends GraphAuthor {
  metadata?: object
}

/** A page as its user's list has it, with the token that acts for it. */
export interface GraphPage extends GraphAuthor {
  access_token: string
  category?: string
}

export interface GraphPageDetail extends GraphAuthor {
  about?: string
  category?: string
  cover?: { source: string }
  followers_count?: number
  link?: string
  location?: { street?: string; city?: string; country?: string; zip?: string }
  phone?: string
  website?: string
  emails?: string[]
  contact_address?: { street1?: string; city?: string; country?: string }
  connected_instagram_account?: { id: string }
  instagram_business_account?: { id: string }
}

export interface GraphComment extends GraphNode {
  message: string
  /** Missing where the author is hidden. */
  from?: GraphAuthor
}

export interface GraphMessage extends GraphNode {
  from: GraphAuthor
  to: { data: GraphAuthor[] }
  message: string
}

export interface GraphList<Item> {
  data: Item[]
  /** `next` is the whole address of the next page. */
  paging?: { next?: string }
}
