/** What the emoji panel offers, in its order: faces, hands, signs, feasts, food, animals. */
export const CHAT_EMOJI_LIST = [
  '😀 😃 😄 😁 😆 😅 🤣 😂 🙂 🙃 😉 😊 😇 🥰 😍 🤩 😘 😗 😚 😙 😋 😛 😜 🤪 😝 🤑 🤗 🤭 🤫 🤔 🤐 🤨 😐 😑 😶 😏 😒 🙄 😬 🤥 😌 😔 😪 🤤 😴 😷 🤒 🤕 🤢 🤧 🥵 🥶 😵 🤯 🥳 😎 🤓',
  '👍 👎 👏 🙏 🤝 💪 🤞 🤙 👋',
  '❤️ 💔 💯 🔥 ✨',
  '🎉 🎂 🎁 🌹 🌈',
  '🍉 🍎 🍔 🍜 ☕',
  '🐶 🐱 🐰 🐹 🐼 🦊 🐟 🐢 🐾 🦴',
].flatMap(group => group.split(' '))
