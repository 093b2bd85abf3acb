/*
 * Holds the conversations between Tendai and his matches as plain text, with the few numbers
 * needed to give each message a time and a read state. plantChat in harare.ts turns every entry
 * into a match of its own and every line into a message. The first entry has a special part, since
 * a reaction and a quoted answer are attached to two of its lines.
 */
import type { PersonKey } from './harareMembers';

/** What Tendai and his matches wrote; ">" is Tendai. The lines are spread over the time between `began` and `ended`. */
export interface Chat {
  /**
   * The other side of the chat. Tendai is implied, so he shouldn't be named here.
   */
  with: PersonKey;
  /** Minutes ago. */
  began: number;
  /**
   * Also minutes ago, so it is smaller than `began`. Nyasha's three lines run from 7300 to 4400,
   * which puts them 7300, 5850 and 4400 minutes back.
   */
  ended: number;
  /** How many of the other member's last messages Tendai hasn't read. */
  unread?: number;
  /** Tendai's last messages haven't been read yet. */
  waiting?: boolean;
  /**
   * One message per line, oldest first: a marker, a space, then the text. The first two characters
   * are cut off unseen, and any line that doesn't start with ">" counts as the other member's.
   * Line breaks around the whole text are trimmed, but an empty line in the middle would become an
   * empty message.
   */
  lines: string;
}

export const CHATS: readonly Chat[] = [
  {
    with: 'rudo',
    began: 4300,
    ended: 3,
    unread: 2,
    lines: `
> Hi Rudo, I saw the hiking boots and the baking tray in the same photo. I have questions.
< Haha, muffins taste better at 1,800 metres. It’s science
> As an architect I can neither confirm nor deny that
< An architect! So you are the reason my flat has no cupboards
> I only draw the cupboards. Other people take them away
< Convenient 😄
> How was your shift?
< Long. But a little boy gave me his favourite sticker and now it’s on my badge
> That is the best salary I have heard of
< Right? What about you, what are you building?
> A library in Highfield. Small, lots of light, a tree in the middle that nobody is allowed to cut
< I already like that tree
> I’ll introduce you
< Smooth, Tendai. Very smooth
> I practised in the mirror
< 😂😂
> Have you been up to Nyanga lately?
< Not since August. The mist was so thick that my sister hugged a stranger
> I’m driving up on the 12th with two friends. There is a lodge with a fireplace and terrible board games
< I am very good at terrible board games
> Then it’s settled, you are needed
< Let me check my roster first. If I can swap Friday I’m in
> No pressure. Coffee on Thursday either way?
< Coffee yes! That place with the blue door?
> The one with the blue door. 5:30?
< Perfect, I finish at 5
< I’ll be the one still wearing a sticker 🌞
`,
  },
  {
    with: 'chipo',
    began: 1500,
    ended: 42,
    unread: 1,
    lines: `
> Is it true about the lemon drizzle?
< It is true and it is sold out by nine
> I can be there at eight
< Then you’ll have to carry trays. House rule
> I carry trays beautifully
< We’ll see about that. Saturday?
`,
  },
  {
    with: 'vimbai',
    began: 260,
    ended: 58,
    waiting: true,
    lines: `
< I looked up the mbira player in your bio. Plot twist: it’s you
> Guilty. Only three songs, but I play them with confidence
< Come and play one on air. I have a slot at 6:40 and no shame
> In the morning?!
`,
  },
  {
    with: 'tariro',
    began: 2900,
    ended: 510,
    lines: `
< Counsel for the defence, please state your favourite sadza place
> Objection, leading question
< Overruled
> Mereki, then. Smoke, noise and the best beef in town
< The court is pleased
> Does the court eat with its hands?
< The court insists
`,
  },
  {
    with: 'nokuthula',
    began: 5800,
    ended: 1460,
    lines: `
> Salibonani! That is all my Ndebele, I’m sorry
< Yebo! That was brave. 7 out of 10
> What would make it a 10?
< Come to Bulawayo and order your own coffee
`,
  },
  {
    with: 'nyasha',
    began: 7300,
    ended: 4400,
    lines: `
< Your balcony plants need water. I can see it from here
> They are resting
< They are screaming
`,
  },
  {
    with: 'ropafadzo',
    began: 11_000,
    ended: 8700,
    lines: `
> I read your whole bio. Twice. The second time for the snacks
< That is the right order. Welcome to the spreadsheet 📊
> Which column am I in?
< “Promising”. There is no higher column yet
`,
  },
];
