/** The app's own emoji. `AppEmoji` shows them as pictures, which the build draws by these names. */
export const emoji = {
  // Animals
  '🐶': 'dog-face',
  '🐱': 'cat-face',
  '🐰': 'rabbit-face',
  '🐹': 'hamster',
  '🐦': 'parrot',
  '🐟': 'fish',
  '🐢': 'turtle',
  '🐾': 'paw-prints',

  // Food and things of a pet
  '🍖': 'meat-on-bone',
  '🦴': 'bone',
  '🥣': 'bowl-with-spoon',
  '💧': 'droplet',
  '🎾': 'tennis',
  '🧸': 'teddy-bear',
  '✂️': 'scissors',
  '🛁': 'bathtub',

  // Health
  '💉': 'syringe',
  '💊': 'pill',
  '🩺': 'stethoscope',
  '🩹': 'adhesive-bandage',
  '⚖️': 'balance-scale',
  '🏥': 'hospital',

  // Days and money
  '📅': 'calendar',
  '⏰': 'alarm-clock',
  '🔔': 'bell',
  '💰': 'money-bag',
  '🛍️': 'shopping-bags',
  '🎁': 'wrapped-gift',

  // The mall
  '🛒': 'shopping-cart',
  '📦': 'package',
  '🚚': 'delivery-truck',
  '🍚': 'cooked-rice',
  '🛏️': 'bed',
  '🧴': 'lotion-bottle',
  '🦮': 'guide-dog',

  // Moods and marks
  '❤️': 'red-heart',
  '🎉': 'party-popper',
  '🙌': 'raising-hands',
  '✨': 'sparkles',
  '⭐': 'star',
  '🔥': 'fire',
  '🌱': 'seedling',
  '✅': 'check-mark-button',
  '❌': 'cross-mark',
  '⚠️': 'warning',
  '🛡️': 'shield',

  // Things to do
  '🏠': 'house',
  '📷': 'camera',
  '🗑️': 'wastebasket',
}
