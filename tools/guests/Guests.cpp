/*
 * Plays the guests by writing framed messages to blocking sockets. SetCount and Live bring guests
 * in through Come, which connects and logs them in; Live then lets chance decide who acts and who
 * is replaced.
 */
#include "guests/Guests.h"

#include <boost/asio/write.hpp>

using boost::asio::ip::tcp;
using server::Message;

namespace {

constexpr const char* names[] = {"Ada", "Bo", "Cleo", "Dag", "Elin", "Finn", "Greta", "Hugo", "Ida", "Jon"};
constexpr const char* words[] = {"Hello!",         "What a day! [sun]", "Who has seen my {Amber}?",
                                 "[laugh][laugh]", "海上的风真大",      "I am off to the wood."};

}    // namespace

void Guests::SetCount(int count) {
    while (GetCount() > count) guests.pop_front();
    while (GetCount() < count) Come();
}

void Guests::Live(double seconds) {
    constexpr double secondsBetweenActs = 5, secondsOfAVisit = 120;
    // What the server sends is read and dropped; left unread, it would fill the socket buffers and
    // stall the server's writes.
    char unheard[4096];
    for (Socket& guest : guests) {
        while (guest.available() > 0) guest.read_some(boost::asio::buffer(unheard));
        // At 0.1 seconds a call, each guest acts with a chance of 0.1 / 5 = 2%.
        if (Random() < seconds / secondsBetweenActs) Act(guest);
    }
    // With 200 guests and 0.1 seconds the chance is about 17%; with none it is 0, so nothing is
    // popped from an empty queue.
    if (Random() < seconds / secondsOfAVisit * GetCount()) {
        guests.pop_front();
        Come();
    }
}

void Guests::Come() {
    Socket& guest = guests.emplace_back(context);
    guest.connect({boost::asio::ip::address_v4::loopback(), static_cast<std::uint16_t>(gamePort)});
    guest.set_option(tcp::no_delay(true));
    ++lastNumber;
    Say(guest, Message::Login, names[lastNumber % std::size(names)] + (" " + std::to_string(lastNumber)));
    // The server accepts Arrive only for the scene of an earlier Travel and handles messages in
    // order, so no answer is awaited.
    if (scene != server::firstScene) {
        Say(guest, Message::Travel, scene);
        Say(guest, Message::Arrive, scene);
    }
    WalkSomewhere(guest);
}

void Guests::Act(Socket& guest) {
    const float choice = Random();
    if (choice < 0.7f)
        WalkSomewhere(guest);
    else if (choice < 0.9f)
        Say(guest, Message::Chat, words[random() % std::size(words)]);
    else
        Say(guest, Message::Throw, RandomPlace(), 0.0f, RandomPlace());
}

void Guests::WalkSomewhere(Socket& guest) { Say(guest, Message::Move, RandomPlace(), 0.0f, RandomPlace()); }

template <class... Fields>
void Guests::Say(Socket& guest, Message message, const Fields&... fields) {
    boost::asio::write(guest, boost::asio::buffer(server::Frame(server::Write(message, fields...))));
}
