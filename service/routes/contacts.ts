import { addPerson } from "../data/newPerson.ts";
import type { Contact, Json, PhoneBookEntry } from "../data/records.ts";
import { fold } from "../data/search.ts";
import type { World } from "../data/world.ts";
import { Answer, type Call, NO_CONTENT, Refusal, type Route, route } from "../server/route.ts";
import { idOf, numberIn, textOf } from "./input.ts";

function entryView({ people }: World, { phone, name, userId, invited }: PhoneBookEntry): Json {
  const person = userId ? people.get(userId) : undefined;
  return {
    phone,
    name,
    matched: Boolean(person),
    user: person
      ? { id: person.id, location_id: 1, name: person.name, avatar_url: person.avatarUrl, invited }
      : null,
  };
}

/** One path for two things: the phone book when it is asked in pages, else the workspace's contacts. */
function list({ world, userId, query }: Call): unknown {
  if (query.has("skip") || query.has("limit")) {
    const book = world.phoneBooks.get(userId) ?? [];
    const skip = numberIn(query, "skip", 0, book.length);
    const page = book.slice(skip, skip + numberIn(query, "limit", 200, 1000));
    return new Answer(
      page.map((entry) => entryView(world, entry)),
      { beside: { total: book.length } },
    );
  }
  const ids = query.getAll("id").map(Number);
  const search = fold(query.get("search")?.trim() ?? "");
  const contacts = world.contacts.filter(
    (contact) =>
      (ids.length === 0 || ids.includes(contact.id)) &&
      fold(`${contact.name} ${JSON.stringify(contact.fields)}`).includes(search),
  );
  return { contacts: contacts.map(contactView) };
}

const contactView = ({ id, name, fields, threadId }: Contact): Json => ({
  id,
  name,
  fields,
  thread_id: threadId,
});

function contactOf({ world, params }: Call): Contact {
  const contact = world.contacts.find(({ id }) => id === Number(params.contact));
  if (!contact) throw new Refusal(404, "CONTACT_NOT_FOUND");
  return contact;
}

function inputOf({ body }: Call): Pick<Contact, "name" | "fields"> {
  const name = textOf(body.name)?.trim();
  if (!name) throw new Refusal(400, "NAME_REQUIRED");
  return { name, fields: typeof body.fields === "object" && body.fields ? (body.fields as Json) : {} };
}

function create(call: Call): unknown {
  const { world, body } = call;
  const thread = world.threads.get(idOf(body.thread_id) ?? "");
  const contact: Contact = { id: world.nextNumber(), ...inputOf(call), threadId: thread?.id ?? null };
  world.contacts.push(contact);
  thread?.contactIds.push(contact.id);
  return contactView(contact);
}

function remove(call: Call): unknown {
  const { world } = call;
  const gone = contactOf(call);
  world.contacts = world.contacts.filter((contact) => contact !== gone);
  for (const thread of world.threads.values()) {
    if (thread.contactIds.includes(gone.id))
      thread.contactIds = thread.contactIds.filter((id) => id !== gone.id);
  }
  return NO_CONTENT;
}

const MOST_INVITED = 20;

/** An invitation makes an account that waits for its owner. */
function invite({ world, userId, body }: Call): unknown {
  const phone = `+${String(body.phone ?? "").replace(/\D/g, "")}`;
  if (phone.length < 11) throw new Refusal(400, "INVALID_PHONE");
  if (!/^\+(7|998)/.test(phone)) throw new Refusal(400, "UNSUPPORTED_PHONE_COUNTRY_CODE");
  if (world.people.get(userId)?.phone === phone) throw new Refusal(400, "CANNOT_INVITE_SELF");
  const book = world.phoneBooks.get(userId) ?? [];
  const entry = book.find((other) => other.phone === phone);
  if (!entry) throw new Refusal(400, "PHONE_NOT_IN_CONTACTS");
  if (book.filter(({ invited }) => invited).length >= MOST_INVITED)
    throw new Refusal(400, "INVITE_LIMIT_EXCEEDED");
  const known = [...world.people.values()].find((person) => person.phone === phone);
  const person = known ?? addPerson(world, phone, entry.name);
  entry.invited = !known || entry.invited;
  entry.userId = person.id;
  return { user_id: person.id, location_id: 1, invited: entry.invited };
}

export const contactRoutes: Route[] = [
  route("GET", "/contacts", list),
  route("POST", "/contacts", create),
  route("PATCH", "/contacts/:contact", (call) =>
    contactView(
      Object.assign(contactOf(call), inputOf({ ...call, body: { ...contactOf(call), ...call.body } })),
    ),
  ),
  route("DELETE", "/contacts/:contact", remove),
  route("POST", "/contacts/invite", invite),
];
