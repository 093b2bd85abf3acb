export interface LegalSection {
  heading: string;
  /** A paragraph, or what leads into the points. */
  body?: string;
  points?: readonly { lead?: string; text: string }[];
}

export interface LegalDocument {
  title: string;
  updated: string;
  isNumbered: boolean;
  sections: readonly LegalSection[];
}

const termsOfService: LegalDocument = {
  title: 'Terms of Service',
  updated: 'Last updated: October 2026',
  isNumbered: true,
  sections: [
    {
      heading: 'Acceptance of Terms',
      body: 'These terms are an agreement between you and Livoza. By creating an account or using the app, you accept them. If you do not agree with them, please do not use Livoza. When we change them in a way that matters to you, we tell you in the app before the change applies.',
    },
    {
      heading: 'Eligibility',
      body: 'Livoza is for adults. You must be at least 18 years old, able to enter into this agreement, and not barred from the service by law or by an earlier decision of ours. We close accounts that we find to belong to anyone under 18.',
    },
    {
      heading: 'Accounts and Sign-In',
      body: 'You can sign in with an email address, a username or a Google account. Give true details, keep one account, and keep your password and recovery details to yourself. What is done from your account counts as done by you, so tell us at once if you think someone else has been using it. We may ask you to confirm your email address or to take a selfie, to check that an account belongs to a real person.',
    },
    {
      heading: 'Community Guidelines',
      body: 'You agree not to:',
      points: [
        { text: 'Pretend to be someone else, or use photos that are not of you.' },
        { text: 'Harass, threaten, shame or discriminate against anyone.' },
        { text: 'Send sexual content to anyone who has not asked for it, or share intimate pictures of others.' },
        { text: 'Ask members for money, sell to them, advertise, or run any kind of scam.' },
        { text: 'Share other people’s private details or conversations without their permission.' },
        { text: 'Break the law, or use software to collect data from Livoza or to get around its protections.' },
      ],
    },
    {
      heading: 'Content Moderation',
      body: 'You keep the rights to what you post, and you allow us to store it and show it to other members so that the service can work. We may check photos, profiles and reported messages, with software and by people. We may remove what breaks these terms, and limit, suspend or close the account behind it. If you think we got it wrong, write to Support and a person will look again.',
    },
    {
      heading: 'Safety and Appropriate Use',
      body: 'We cannot promise who a member is or how they will behave, and a verified badge is no guarantee of character. Take your time, meet in public places, tell a friend where you are going, and never send money to someone you have not met. Use the Safety Center to block or report anyone who makes you uncomfortable. In danger, call the emergency services first.',
    },
    {
      heading: 'Account Deletion',
      body: 'You can leave at any time. To delete your account, open Settings > Account & Security > Request account deletion. Your profile is then no longer shown to other members. The Privacy Policy below says what happens to your data.',
    },
    {
      heading: 'Limitation of Liability',
      body: 'We work to keep Livoza available and safe, but we provide it as it is and cannot promise that it will never fail or that you will find a match. As far as the law allows, we are not liable for what members do, on Livoza or in person, or for indirect losses. Nothing in these terms takes away rights that the law gives you and that cannot be given up.',
    },
  ],
};

const privacyPolicy: LegalDocument = {
  title: 'Privacy Policy',
  updated: 'Last updated: April 2026',
  isNumbered: false,
  sections: [
    {
      heading: 'Information We Collect',
      points: [
        {
          lead: 'Account and sign-in data:',
          text: 'your email address or username, your date of birth, the sign-in method you chose, recovery details, and an identifier of your device.',
        },
        {
          lead: 'Profile and content:',
          text: 'your photos, verification selfies, answers, preferences, likes, matches and messages.',
        },
        {
          lead: 'Location:',
          text: 'the place you choose or, if you allow it, the position of your phone, so that we can show people near you.',
        },
        {
          lead: 'Transactions and diagnostics:',
          text: 'your event tickets and the state of their payments, and reports about crashes and errors in the app.',
        },
      ],
    },
    {
      heading: 'How We Use Your Data',
      points: [
        { text: 'To run your account and show your profile to other members.' },
        { text: 'To suggest people, events and dates that suit you.' },
        { text: 'To check that members are real, and to find and stop abuse.' },
        { text: 'To send you messages about your matches, your account and your tickets.' },
        { text: 'To find faults and make the app better.' },
      ],
    },
    {
      heading: 'Data Sharing',
      body: 'We share data only where the service needs it or the law asks for it:',
      points: [
        { text: 'With other members, who see your profile and what you send them.' },
        {
          text: 'With companies that work for us, such as those that store data, deliver messages or handle payments.',
        },
        { text: 'With the authorities, where the law requires it or someone’s safety depends on it.' },
      ],
    },
    {
      heading: 'Data Retention',
      body: 'We keep your data for as long as you have an account. After you delete it, we remove your data or make it anonymous, except for what we must keep for a time by law, to settle payments, or to keep people who were removed for harming others from coming back.',
    },
    {
      heading: 'Your Rights',
      body: 'You can see and change most of your data in the app. You can also ask us for a copy of it, ask us to correct or delete it, or object to how we use it. You can take back the permissions for location, camera and notifications at any time in your phone’s settings. To use any of these rights, write to Support at the address below.',
    },
  ],
};

export const LEGAL_DOCUMENTS = [termsOfService, privacyPolicy];
